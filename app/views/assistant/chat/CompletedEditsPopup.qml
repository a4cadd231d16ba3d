pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.AssistantViews
import Orvo.Kit

/// All edits of a reply, by category.
FocusScope {
    id: root

    required property list<completedEdit> edits

    implicitWidth: 670
    implicitHeight: 540
    Accessible.role: Accessible.Dialog
    Accessible.name: heading.title

    ModalSurface {
        anchors.fill: parent

        Item {
            DialogTitle {
                id: heading

                width: parent.width
                title: AppLocalizations.assistantEditsCount(root.edits.length)
            }
            ListView {
                id: list

                objectName: "editsList"
                y: heading.height + 16
                width: parent.width
                height: parent.height - y
                clip: true
                boundsBehavior: Flickable.StopAtBounds
                model: root.edits.length
                delegate: Column {
                    id: row

                    required property int index
                    readonly property completedEdit edit: root.edits[row.index]

                    width: list.width
                    topPadding: row.edit.beginsGroup && row.index > 0 ? 16 : 0
                    bottomPadding: 8

                    OrvoText {
                        visible: row.edit.beginsGroup
                        bottomPadding: 8 - look.glyphShift
                        look: TextStyles.bodyMediumM
                        text: row.edit.category
                    }
                    CompletedEditItem {
                        width: row.width
                        edit: row.edit
                        color: Theme.textPrimary
                    }
                }
            }
            OrvoScrollbar {
                view: list
            }
        }
    }
}

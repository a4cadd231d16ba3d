pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.EditorShell
import Orvo.Kit

/// The card of the editor's keys.
FocusScope {
    id: root

    required property keyboardShortcutsStrings strings
    required property transcriptMenuStrings menuStrings
    required property editorStrings editorStrings

    implicitWidth: 420
    implicitHeight: Math.min(content.height + title.height + 16 + 48, Math.floor(0.8 * (Window.height > 0 ? Window.height : 700)))
    Accessible.role: Accessible.Dialog
    Accessible.name: root.strings.title

    ModalSurface {
        anchors.fill: parent

        Item {
            OrvoText {
                id: title

                width: parent.width - 40
                look: TextStyles.headerL
                text: root.strings.title
            }
            OrvoButton {
                objectName: "closeShortcuts"
                anchors.right: parent.right
                anchors.rightMargin: -8
                anchors.verticalCenter: title.verticalCenter
                variant: ButtonVariant.Ghost
                icon: "close"
                Accessible.name: "Close"
                onClicked: UIHelpers.close(root)
            }
            Flickable {
                id: view

                objectName: "shortcutGroups"
                y: title.height + 16
                width: parent.width
                height: parent.height - y
                contentHeight: content.height
                boundsBehavior: Flickable.StopAtBounds
                clip: true

                Column {
                    id: content

                    width: view.width
                    spacing: 24

                    Repeater {
                        model: ShortcutGroups.of(root.strings, root.menuStrings, root.editorStrings)

                        ShortcutGroupBox {
                            required property shortcutGroup modelData

                            width: content.width
                            group: modelData
                        }
                    }
                }
                OrvoScrollbar {
                    view: view
                }
            }
        }
    }
}

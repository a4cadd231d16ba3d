pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.EditorModel
import Orvo.Kit

/// The strip at the top of an editor: the way back, undo and redo, and in the middle what is edited.
Item {
    id: root

    property string title
    property string compositionName
    /// The choice of compositions. It closes itself with `UIHelpers.close(this)`.
    property Component compositionMenu
    property string compositionOnboardingId: "editor.composition"
    /// Takes the place of title and composition.
    property Component center
    property Component statusIndicator
    property Component trailing

    property bool canUndo: false
    property bool canRedo: false
    property bool showImport: false
    property bool canImport: false
    property string importAudioLabel: "Import audio"
    property string importMusicLabel: "Import background music"
    property bool showChangesToggle: false
    property bool showingChanges: false

    signal back
    signal undo
    signal redo
    signal importAudio
    signal importMusic
    signal changesToggled

    implicitHeight: 48

    Item {
        id: content

        y: 2 * WindowChrome.stripContentOffset
        width: root.width
        height: root.height - y

        WindowDragArea {
            anchors.fill: parent
        }
        Row {
            id: left

            x: 16
            anchors.verticalCenter: parent.verticalCenter
            spacing: 12

            TitlebarIconButton {
                objectName: "back"
                anchors.verticalCenter: parent.verticalCenter
                icon: "chevron_left"
                tooltip: "Back"
                shortcut: EditorKeys.of(EditorCommand.Back)
                onClicked: root.back()
            }
            Lazy {
                anchors.verticalCenter: parent.verticalCenter
                width: implicitWidth
                height: implicitHeight
                visible: active
                active: root.statusIndicator !== null
                view: root.statusIndicator
            }
            TitlebarIconButton {
                objectName: "undo"
                anchors.verticalCenter: parent.verticalCenter
                icon: "undo"
                tooltip: "Undo"
                shortcut: EditorKeys.of(EditorCommand.Undo)
                usable: root.canUndo
                onClicked: root.undo()
            }
            TitlebarIconButton {
                objectName: "redo"
                anchors.verticalCenter: parent.verticalCenter
                icon: "redo"
                tooltip: "Redo"
                shortcut: EditorKeys.of(EditorCommand.Redo)
                usable: root.canRedo
                onClicked: root.redo()
            }
            TitlebarIconButton {
                id: importButton

                objectName: "import"
                anchors.verticalCenter: parent.verticalCenter
                visible: root.showImport
                icon: "plus"
                tooltip: "Import audio"
                usable: root.canImport
                onClicked: imports.toggle()

                ActionPopover {
                    id: imports

                    groups: [[
                            {
                                icon: "plus",
                                label: root.importAudioLabel,
                                onTap: () => root.importAudio()
                            },
                            {
                                icon: "music_note",
                                label: root.importMusicLabel,
                                onTap: () => root.importMusic()
                            }
                        ]]
                }
            }
            TitlebarIconButton {
                objectName: "viewChanges"
                anchors.verticalCenter: parent.verticalCenter
                visible: root.showChangesToggle && !root.showingChanges
                icon: "eye"
                tooltip: "View changes"
                onClicked: root.changesToggled()
            }
            ViewChangesPill {
                objectName: "hideChanges"
                anchors.verticalCenter: parent.verticalCenter
                visible: root.showChangesToggle && root.showingChanges
                // The composition's name needs the room.
                label: root.width < 760 ? "" : "Showing changes"
                tooltip: "Hide changes"
                onClicked: root.changesToggled()
            }
        }
        Item {
            id: middle

            readonly property real usable: Math.max(0, Math.min(width, 640) - 80)

            anchors.left: left.right
            anchors.leftMargin: 16
            anchors.right: right.left
            anchors.rightMargin: 16
            height: parent.height

            Lazy {
                anchors.fill: parent
                active: root.center !== null
                view: root.center
            }
            Row {
                anchors.centerIn: parent
                visible: root.center === null
                spacing: 12

                OrvoText {
                    objectName: "editorTitle"
                    anchors.verticalCenter: parent.verticalCenter
                    width: Math.min(implicitWidth, 0.45 * middle.usable)
                    elide: Text.ElideRight
                    maximumLineCount: 1
                    look: TextStyles.bodyRegularS
                    text: root.title
                }
                OrvoText {
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.textSecondary
                    text: "/"
                }
                CompositionChip {
                    id: chip

                    objectName: "composition"
                    anchors.verticalCenter: parent.verticalCenter
                    maximumWidth: 0.55 * middle.usable
                    label: root.compositionName
                    onClicked: if (root.compositionMenu !== null)
                        compositions.toggle()

                    OnboardingTarget {
                        stepId: root.compositionOnboardingId
                    }
                    PickerPopover {
                        id: compositions

                        alignment: PickerPopover.TopLeft
                        offset: Qt.point(0, 4)
                        minimumWidth: 300
                        maximumWidth: 300

                        PickerPopoverContent {
                            contentWidth: 300

                            Lazy {
                                view: root.compositionMenu
                            }
                        }
                    }
                }
            }
        }
        Lazy {
            id: right

            anchors.right: parent.right
            anchors.rightMargin: active ? 16 : 8
            anchors.verticalCenter: parent.verticalCenter
            width: implicitWidth
            height: implicitHeight
            active: root.trailing !== null
            view: root.trailing
        }
    }
}

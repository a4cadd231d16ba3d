pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// The transcript's text with all that opens beside it: menus, corrections, the popover of an edit, handles.
TranscriptSurface {
    id: root

    /// The panel that changes the volume of selected words. It gets `volumeSpan`: seconds from and to, of the
    /// words and of what plays to listen to them.
    property Component volumePanel

    menus.offersVolume: root.volumePanel !== null
    Accessible.role: Accessible.EditableText
    Accessible.name: "Transcript"

    PickerPopover {
        id: menu

        isMenu: true
        targetRect: root.selectionPlace
        offset: Qt.point(0, -8)
        minimumWidth: 0
        heightFraction: 1
        margin: 8
        onClosed: root.menus.dismissContextMenuKeepSelection()

        SelectionMenu {
            menus: root.menus
            volumePanel: root.volumePanel
        }
    }
    WordPopover {
        place: root.editPlace
        enabled: root.openEdit.read
        tapRegion: true
        onLeft: root.openEdit.close()

        EditPopover {
            edit: root.openEdit
        }
    }
    Connections {
        function onShownChanged() {
            if (root.menus.shown)
                menu.show();
            else
                menu.dismiss();
        }

        target: root.menus
    }
    Lazy {
        z: 2
        width: root.width
        height: root.height
        active: root.correction.open

        TabRound {
            // Another text, or a drag elsewhere, takes the keys for itself.
            onActiveFocusChanged: if (!activeFocus && (!focus || Window.active))
                root.correction.cancel()

            CorrectionField {
                x: root.fieldPlace.x
                y: Math.round(root.fieldPlace.y + (root.fieldPlace.height - height) / 2)
                correction: root.correction
                textScale: root.textScale
                onWidthChanged: root.fieldWidth = width
                Component.onCompleted: root.fieldWidth = width
            }
            CorrectionToolbar {
                readonly property real above: root.fieldPlace.y - height - 8

                x: Math.max(8, Math.min(root.width - width - 8, root.fieldPlace.x + (root.fieldPlace.width - width) / 2))
                y: above >= 8 ? above : root.fieldPlace.y + root.fieldPlace.height + 8
                correction: root.correction
            }
        }
    }
    // It lets presses through to the words below it.
    Lazy {
        readonly property real lowest: root.height - root.bottomPadding - height - 8
        readonly property bool hasPlace: root.typingPlace.width > 0

        z: 2
        x: Math.max(8, Math.min(root.width - width - 8, (hasPlace ? root.typingPlace.x + root.typingPlace.width / 2 : root.width / 2) - width / 2))
        y: hasPlace ? Math.max(8, Math.min(lowest, root.typingPlace.y + root.typingPlace.height + 8)) : lowest
        active: root.correction.refusal !== ""

        TooltipBox {
            objectName: "typingRefusal"
            text: root.correction.refusal
            Accessible.role: Accessible.AlertMessage
            Accessible.name: text
            onTextChanged: if (text !== "")
                Speech.say(text)
        }
    }
    TrimHandle {
        place: root.trimStart
    }
    TrimHandle {
        place: root.trimEnd
    }
}

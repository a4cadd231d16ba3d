pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.EditorShell
import Orvo.Kit

/// Search, export and help, in the window's upper right corner.
Item {
    id: root

    required property EditorHost host
    /// Null until the editor is complete.
    required property SearchSteps search
    /// The search then keeps to the right.
    property bool railCollapsed: false

    signal shortcutsRequested
    /// A click between the controls: who means to type in the search doesn't mean the text.
    signal backgroundTapped

    function openSearch() {
        (searchSlot.item as TranscriptSearchField)?.open();
    }

    height: 48 + 2 * WindowChrome.stripContentOffset

    QtObject {
        id: values

        readonly property var keyboard: ({
                icon: "keyboard",
                label: "Keyboard Shortcuts",
                shortcut: EditorKeys.of(EditorCommand.ShowShortcuts),
                onTap: () => root.shortcutsRequested()
            })

        function entry(kind: int, icon: string, label: string): var {
            return root.host.hasHelp(kind) ? [
                {
                    icon: icon,
                    label: label,
                    onTap: () => root.host.openHelp(kind)
                }
            ] : [];
        }
        function groups(): var {
            const learning = [...values.entry(EditorHelp.UserGuide, "book", "User Guide"), values.keyboard, ...values.entry(EditorHelp.GuidedTour, "tour", "Guided Tour")];
            const others = [...values.entry(EditorHelp.WhatsNew, "sparkle", "What's New"), ...values.entry(EditorHelp.SendFeedback, "give_feedback", "Send Feedback")];
            return others.length > 0 ? [learning, others] : [learning];
        }
    }
    WindowDragArea {
        anchors.fill: parent
        onTapped: root.backgroundTapped()
    }
    Item {
        id: searchArea

        x: 8
        anchors.verticalCenter: parent.verticalCenter
        width: exportButton.x - x - 12
        height: 36

        Lazy {
            id: searchSlot

            x: root.railCollapsed ? parent.width - width : 0
            width: implicitWidth
            height: 36
            active: root.search !== null

            Behavior on x {
                NumberAnimation {
                    duration: Motion.reduced ? 0 : 160
                    easing.type: Easing.OutQuad
                }
            }

            TranscriptSearchField {
                openWidth: searchArea.width
                search: root.search
            }
        }
    }
    OrvoButton {
        id: exportButton

        objectName: "export"
        anchors.right: help.left
        anchors.rightMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        size: ButtonSize.Small
        label: "Export"
        onClicked: root.host.exportComposition("")

        OnboardingTarget {
            stepId: "editor.tab.export"
        }
    }
    OrvoButton {
        id: help

        objectName: "help"
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        size: ButtonSize.Small
        variant: ButtonVariant.Outlined
        icon: "help"
        tooltip: "Help"
        onClicked: menu.toggle()

        ActionPopover {
            id: menu

            groups: values.groups()
        }
        OnboardingTarget {
            stepId: "editor.help"
        }
    }
}

import QtQuick
import Orvo.EditorModel
import Orvo.Kit
import Orvo.Selectable

/// Steps through the edits that are proposed, and takes or discards all of them. It comes up by itself, so it waits for
/// a hand that is on its way to the text below it, and takes no press before it could be read, unless somebody waits
/// for it.
PopoverToolbar {
    id: root

    required property int total
    /// Counted from 0.
    required property int currentIndex
    property pendingEditsBarStrings strings
    /// There is something to decide now.
    property bool wanted: true
    /// Over which it stands.
    property TranscriptSurface surface
    readonly property bool aimedAt: root.surface?.use.aimedAt ?? false
    /// Whoever looks at it has asked for it.
    property bool awaited: false

    signal previous
    signal next
    signal discardAll
    signal applyAll

    function comeUp() {
        root.visible = root.wanted && (root.visible || !root.aimedAt);
    }

    visible: false
    onWantedChanged: root.comeUp()
    onAimedAtChanged: root.comeUp()
    onVisibleChanged: if (root.visible && !root.awaited)
        reading.begin()
    Component.onCompleted: root.comeUp()
    leading: Row {
        spacing: 4

        OrvoIconButton {
            objectName: "pending-edits-previous"
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Small
            icon: "chevron_left"
            tooltip: root.strings.previousEdit
            usable: root.total > 1 && reading.over
            onClicked: root.previous()
        }
        OrvoText {
            objectName: "pending-edits-position"
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyMediumS
            text: root.strings.position(Math.max(1, Math.min(root.currentIndex + 1, root.total)), root.total)
        }
        OrvoIconButton {
            objectName: "pending-edits-next"
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Small
            icon: "chevron_right"
            tooltip: root.strings.nextEdit
            usable: root.total > 1 && reading.over
            onClicked: root.next()
        }
    }
    items: [
        PopoverToolbarItem {
            icon: "close"
            enabled: reading.over
            label: root.strings.discardAll
            key: "pending-edits-discard-all"
            onTriggered: root.discardAll()
        },
        PopoverToolbarItem {
            icon: "check"
            enabled: reading.over
            label: root.strings.applyAll
            variant: ButtonVariant.Secondary
            key: "pending-edits-apply-all"
            onTriggered: root.applyAll()
        }
    ]

    ReadingTime {
        id: reading

        aimedAt: root.aimedAt
    }
    // The click is about what is seen: newer words may come in when the text is left.
    Timer {
        id: afterClick

        interval: 0
        onTriggered: root.surface?.leave()
    }
    PointerShield {
        visible: !reading.over
        onPressed: reading.begin()
    }
    // Above the bar's buttons, which keep their presses to themselves.
    Item {
        anchors.fill: parent

        PointHandler {
            onActiveChanged: if (!active)
                afterClick.start()
        }
    }
}

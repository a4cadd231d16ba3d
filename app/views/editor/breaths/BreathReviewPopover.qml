pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.Kit

/// What can be done with one breath. Its volume and its length are changed in counters above their buttons.
PopoverToolbar {
    id: root

    required property BreathReview review

    objectName: "breaths.review_popover"
    enableIndexKeys: true
    showDividers: true

    QtObject {
        id: values

        /// "volume" or "length".
        property string counter
        readonly property shownBreath breath: root.review.breath

        function toggle(counter: string) {
            values.counter = values.counter === counter ? "" : counter;
        }
    }
    Connections {
        target: root.review

        function onReplaced() {
            values.counter = "";
        }
    }

    items: [
        PopoverToolbarItem {
            key: "breaths.popover.preview"
            icon: "play_outline"
            label: "Preview"
            enabled: root.review.enabled
            onTriggered: root.review.preview()
        },
        PopoverToolbarItem {
            key: "breaths.popover.volume"
            icon: "volume_full"
            label: "Volume"
            value: values.breath.volume
            enabled: root.review.enabled
            onTriggered: values.toggle("volume")
            attachmentShown: values.counter === "volume"
            attachment: CounterPopover {
                objectName: "breaths.counter.volume"
                label: "Breath volume"
                value: values.breath.volume
                canDecrease: root.review.enabled && values.breath.canQuieten
                canIncrease: root.review.enabled && values.breath.canRaise
                canReset: root.review.enabled && values.breath.canResetVolume
                decreaseTooltip: canDecrease ? "Quieter by 6 dB" : values.breath.quietestReason
                increaseTooltip: canIncrease ? "Louder by 6 dB" : "This breath is at its original volume"
                onDecreased: root.review.treat("reduce_volume")
                onIncreased: root.review.treat("increase_volume")
                onReset: root.review.treat("reset_volume")
            }
        },
        PopoverToolbarItem {
            key: "breaths.popover.length"
            icon: "clock"
            label: "Length"
            value: values.breath.length
            enabled: root.review.enabled
            onTriggered: values.toggle("length")
            attachmentShown: values.counter === "length"
            attachment: CounterPopover {
                objectName: "breaths.counter.length"
                label: "Breath length"
                value: values.breath.length
                canDecrease: root.review.enabled && values.breath.canShorten
                canIncrease: root.review.enabled && values.breath.canLengthen
                canReset: root.review.enabled && values.breath.canResetLength
                decreaseTooltip: canDecrease ? "Shorter by up to 100 ms" : values.breath.shortestReason
                increaseTooltip: canIncrease ? "Longer by up to 100 ms" : "This breath is at its original length"
                onDecreased: root.review.treat("reduce_length")
                onIncreased: root.review.treat("increase_length")
                onReset: root.review.treat("reset_length")
            }
        },
        PopoverToolbarItem {
            key: "breaths.popover.keep"
            icon: values.breath.isKept ? "lock_closed" : "lock_open"
            color: values.breath.isKept ? Theme.brandPrimary : Theme.textPrimary
            label: "Keep Original"
            enabled: root.review.enabled && values.breath.canKeep
            onTriggered: root.review.treat(values.breath.isKept ? "unkeep" : "keep")
        },
        PopoverToolbarItem {
            key: "breaths.popover.remove"
            icon: "trash"
            label: "Remove"
            tooltip: values.breath.removeReason
            enabled: root.review.enabled && values.breath.canRemove
            onTriggered: root.review.treat("remove")
        }
    ]
}

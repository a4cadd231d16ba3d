pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The notices of a window.
ListView {
    id: root

    property real firstPlace: 0
    /// How far from the right edge.
    property real aside: 16

    objectName: "toasts"
    anchors.top: parent?.top
    anchors.bottom: parent?.bottom
    anchors.right: parent?.right
    anchors.topMargin: root.firstPlace
    anchors.rightMargin: root.aside
    width: 360
    implicitHeight: contentHeight
    interactive: false
    model: OrvoToast

    delegate: Item {
        id: cell

        required property toastNotice row
        property int shownItem: 0
        readonly property string said: cell.row.title !== "" ? cell.row.title + ". " + cell.row.message : cell.row.message

        // A notice that takes the place of another comes in again.
        onRowChanged: {
            if (cell.row.item === cell.shownItem)
                return;
            cell.shownItem = cell.row.item;
            enter.restart();
            Speech.say(cell.said);
        }
        width: root.width
        height: notice.height + 8
        // One that fades away makes room at once for another one.
        visible: cell.enabled || root.count === 0
        Accessible.role: Accessible.AlertMessage
        Accessible.name: cell.said

        Item {
            id: notice

            anchors.right: parent.right
            y: 8
            width: childrenRect.width
            height: childrenRect.height

            transform: Translate {
                id: slide
            }

            Lazy {
                active: !cell.row.loading

                ToastView {
                    notice: cell.row
                }
            }
            HoverHandler {
                id: pointer
            }
            Lazy {
                active: cell.row.loading
                // With nothing to click in it, it makes way for what lies below: it may stay for long.
                enabled: cell.row.closable
                opacity: pointer.hovered && !enabled ? 0.1 : 1

                Behavior on opacity {
                    NumberAnimation {
                        duration: Motion.reduced ? 0 : 150
                    }
                }

                OrvoLoadingToast {
                    message: cell.row.message
                    failed: cell.row.type === OrvoToastType.Error
                    progress: cell.row.progress
                    showCloseButton: cell.row.closable
                    progressAnimationDuration: cell.row.progressTime
                    onClosed: OrvoToast.pressClose(cell.row.item)
                }
            }
        }
        ParallelAnimation {
            id: enter

            NumberAnimation {
                target: slide
                property: "y"
                from: -notice.height
                to: 0
                duration: Motion.reduced ? 0 : 600
                easing.type: Easing.OutCubic
            }
            NumberAnimation {
                target: notice
                property: "opacity"
                from: 0
                to: 1
                duration: Motion.reduced ? 0 : 600
                easing.type: Easing.OutCubic
            }
        }
    }
    remove: Transition {
        // A notice that fades away takes no click from what lies below it.
        PropertyAction {
            property: "enabled"
            value: false
        }
        NumberAnimation {
            property: "opacity"
            to: 0
            duration: Motion.reduced ? 0 : 300
        }
    }
    displaced: Transition {
        NumberAnimation {
            property: "y"
            duration: Motion.reduced ? 0 : 300
            easing.type: Easing.OutCubic
        }
    }
}

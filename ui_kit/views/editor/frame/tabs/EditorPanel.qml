pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit

/// The panel of one tool: its title, and what it does.
Item {
    id: root

    required property EditorTab tab
    /// Below the body, at the bottom edge if there is room.
    property Component footer
    property real horizontalInset: 20
    property real verticalInset: 20

    Accessible.role: Accessible.Pane
    Accessible.name: root.tab.label

    QtObject {
        id: values

        readonly property real bodySide: root.tab.bodyInset < 0 ? root.horizontalInset : root.tab.bodyInset
        readonly property bool asks: root.footer !== null && root.tab.feedbackQuestion !== ""
        readonly property var asked: ({
                question: root.tab.feedbackQuestion,
                feedbackKey: root.tab.tabId
            })
        // The question stands at the same place in each panel.
        readonly property real bodyBottom: root.tab.bodyInset < 0 || values.asks ? root.verticalInset : root.tab.bodyInset
    }
    Column {
        id: head

        x: root.horizontalInset
        y: root.verticalInset
        width: root.width - 2 * x
        spacing: 8

        Item {
            width: parent.width
            height: title.height

            OrvoIcon {
                id: icon

                anchors.verticalCenter: parent.verticalCenter
                name: root.tab.icon
                size: OrvoIconSize.Small
                color: Theme.iconSecondary
            }
            OrvoText {
                id: title

                x: icon.width + 8
                look: TextStyles.bodyMediumS
                text: root.tab.label
            }
            Lazy {
                anchors.right: parent.right
                anchors.verticalCenter: parent.verticalCenter
                width: implicitWidth
                height: implicitHeight
                active: root.tab.headerTrailing !== null
                view: root.tab.headerTrailing
            }
        }
        OrvoText {
            width: parent.width
            visible: root.tab.description !== ""
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.tab.description
        }
    }
    Item {
        id: body

        y: head.y + head.height
        width: root.width
        height: root.height - y

        Lazy {
            x: values.bodySide
            y: 24
            width: parent.width - 2 * x
            height: parent.height - y - values.bodyBottom - (stretchedFooter.active ? stretchedFooter.height + 16 : 0)
            active: root.tab.stretches
            view: root.tab.body
        }
        Lazy {
            id: stretchedFooter

            x: root.horizontalInset
            y: parent.height - height - values.bodyBottom
            width: parent.width - 2 * x
            height: implicitHeight
            active: root.tab.stretches && values.asks
            view: root.footer
            inputs: values.asked
        }
        Flickable {
            id: view

            anchors.fill: parent
            visible: !root.tab.stretches
            contentHeight: Math.max(height, column.y + column.height + (footer.active ? footer.height + 16 : 0) + values.bodyBottom)
            boundsBehavior: Flickable.StopAtBounds
            clip: true

            Lazy {
                id: column

                x: values.bodySide
                y: 24
                width: view.width - 2 * x
                height: implicitHeight
                active: !root.tab.stretches
                view: root.tab.body
            }
            Lazy {
                id: footer

                x: root.horizontalInset
                y: view.contentHeight - height - values.bodyBottom
                width: view.width - 2 * x
                height: implicitHeight
                active: !root.tab.stretches && values.asks
                view: root.footer
                inputs: values.asked
            }
            OrvoScrollbar {
                view: view
            }
        }
        ScrollEdgeFade {
            view: view
            surface: Theme.panelBg
            height: 24
        }
    }
}

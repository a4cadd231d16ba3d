import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// The frame of the right pane's pages: a bar with the way back, a title and buttons, and below it the body,
/// which gets the rest of the height. Both are centred, at a width that follows the pane's.
Item {
    id: root

    default property alias body: bodySlot.data
    property alias title: titleSlot.data
    /// Buttons at the end of the bar.
    property alias actions: buttons.data
    /// Above everything, across the whole pane.
    property alias banner: bannerSlot.data
    property bool canGoBack: false
    property bool narrow: false
    /// The body takes the pane's whole width and places its content itself, by `contentLeft` and
    /// `contentMaxWidth`.
    property bool edgeToEdgeBody: false
    property int topBarSpacing: 16

    readonly property real horizontalGutter: DetailPaneMetrics.horizontalGutterFor(root.width)
    readonly property real contentMaxWidth: DetailPaneMetrics.contentMaxWidthFor(root.narrow, root.width)
    readonly property int contentLeft: Math.round((root.width - root.contentMaxWidth) / 2)

    signal back

    PageKey {
        enabled: root.canGoBack
        key: Qt.Key_Left
        modifiers: Qt.AltModifier
        onPressed: root.back()
    }
    QtObject {
        id: values

        readonly property bool hasTitle: titleSlot.children.length > 0
        readonly property bool hasTopBar: root.canGoBack || values.hasTitle || buttons.children.length > 0
    }
    Item {
        id: bannerSlot

        width: parent.width
        height: childrenRect.height
    }
    Item {
        id: topBar

        x: root.contentLeft
        y: bannerSlot.height + 24
        width: Math.round(root.contentMaxWidth)
        height: Math.max(root.canGoBack ? backControl.height : 0, values.hasTitle ? titleSlot.y + titleSlot.height : 0, buttons.y + buttons.height)

        Row {
            id: backControl

            visible: root.canGoBack
            x: 12
            spacing: 8

            OrvoButton {
                objectName: "back"
                variant: ButtonVariant.Secondary
                icon: "chevron_left"
                tooltip: "Back"
                shortcut: OrvoShortcuts.of("Alt+←")
                onClicked: root.back()
            }
            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                color: Theme.textSecondary
                text: "Back"

                TapHandler {
                    onTapped: root.back()
                }
            }
        }
        Item {
            id: titleSlot

            y: buttons.y + 3
            width: buttons.width > 0 ? buttons.x - 8 : parent.width
            height: childrenRect.height
        }
        Row {
            id: buttons

            anchors.right: parent.right
            anchors.rightMargin: 12
            y: root.canGoBack && values.hasTitle ? backControl.height + 32 : 0
            spacing: 8
        }
    }
    Item {
        id: bodySlot

        x: root.edgeToEdgeBody ? 0 : root.contentLeft
        y: topBar.y + (values.hasTopBar ? topBar.height + root.topBarSpacing : 0)
        width: root.edgeToEdgeBody ? root.width : topBar.width
        height: root.height - y
    }
}

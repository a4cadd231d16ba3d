import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// The frame of the right pane's pages: a title with buttons at its end, and the content below, centred.
/// The content scrolls as a whole.
Item {
    id: root

    default property alias content: body.data
    property string title
    /// Buttons at the end of the title.
    property alias actions: buttons.data
    property bool canGoBack: false
    property bool narrow: false
    property int topBarSpacing: 16

    signal back

    QtObject {
        id: values

        readonly property real contentWidth: DetailPaneMetrics.contentMaxWidthFor(root.narrow, root.width)
    }
    Flickable {
        id: scroll

        anchors.fill: parent
        contentHeight: column.height + 48
        boundsBehavior: Flickable.StopAtBounds

        Column {
            id: column

            x: (parent.width - width) / 2
            y: 24
            width: values.contentWidth

            Row {
                visible: root.canGoBack
                x: 12
                height: visible ? implicitHeight + 32 : 0
                spacing: 8

                OrvoButton {
                    objectName: "back"
                    variant: ButtonVariant.Secondary
                    icon: "chevron_left"
                    tooltip: "Back"
                    onClicked: root.back()
                }
                OrvoText {
                    height: 32
                    verticalAlignment: Text.AlignVCenter
                    look: TextStyles.bodyMediumM
                    color: Theme.textSecondary
                    text: "Back"

                    TapHandler {
                        onTapped: root.back()
                    }
                }
            }
            Item {
                width: parent.width
                height: Math.max(title.height + 3, buttons.height) + root.topBarSpacing

                OrvoText {
                    id: title

                    objectName: "title"
                    x: 12
                    y: 3
                    width: buttons.x - 24
                    wrapMode: Text.Wrap
                    look: TextStyles.headerXL
                    text: root.title
                }
                Row {
                    id: buttons

                    anchors.right: parent.right
                    spacing: 8
                }
            }
            Item {
                id: body

                width: parent.width
                height: childrenRect.height
            }
        }
        OrvoScrollbar {
            view: scroll
        }
    }
}

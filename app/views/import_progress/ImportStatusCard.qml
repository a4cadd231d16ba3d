import QtQuick
import Orvo.ImportProgressViews
import Orvo.Kit

/// A large notice about an import: what happens now, and how far it is.
Rectangle {
    id: root

    enum Eyebrow {
        Plain,
        Running,
        Error
    }

    required property string eyebrow
    property int eyebrowKind: ImportStatusCard.Plain
    required property string title
    required property string description
    /// Beside the texts, and below them when the card is narrow.
    property alias trailing: trailingSlot.data
    /// Also when the card is narrow. An ImportPercent stays there without this.
    property bool keepTrailingBeside: false
    property alias body: bodySlot.data
    property string footer
    property bool failed: false

    QtObject {
        id: values

        readonly property int padding: 24
        readonly property real inner: root.width - 2 * values.padding
        readonly property bool hasTrailing: trailingSlot.width > 0
        readonly property bool isBeside: root.keepTrailingBeside || trailingSlot.children[0] instanceof ImportPercent || root.width >= 680
    }

    implicitWidth: 640
    implicitHeight: column.height + 2 * values.padding
    radius: 20
    color: Theme.bg1
    border.color: root.failed ? "#542325" : Theme.borderDefault

    Column {
        id: column

        x: values.padding
        y: values.padding
        width: values.inner
        spacing: 24

        Item {
            width: parent.width
            height: values.isBeside || !values.hasTrailing ? Math.max(texts.height, trailingSlot.height) : texts.height + 16 + trailingSlot.height

            Column {
                id: texts

                y: values.isBeside ? parent.height - height : 0
                width: values.isBeside && values.hasTrailing ? values.inner - trailingSlot.width - 24 : values.inner
                spacing: 6

                Row {
                    spacing: 8

                    OrvoIcon {
                        visible: root.eyebrowKind === ImportStatusCard.Error
                        anchors.verticalCenter: parent.verticalCenter
                        size: OrvoIconSize.XSmall
                        name: "close"
                        color: Theme.error
                    }
                    ProgressSpinner {
                        visible: root.eyebrowKind === ImportStatusCard.Running
                        anchors.verticalCenter: parent.verticalCenter
                        size: ProgressSpinnerSize.XxSmall
                        color: Theme.brandPrimary
                    }
                    OrvoText {
                        objectName: "eyebrow"
                        width: texts.width - x
                        elide: Text.ElideRight
                        look: TextStyles.bodyMediumS
                        color: root.eyebrowKind === ImportStatusCard.Error ? Theme.error : Theme.textSecondary
                        text: root.eyebrow
                    }
                }
                AnimatedStatusText {
                    objectName: "statusTitle"
                    width: parent.width
                    look: TextStyles.headerXL
                    text: root.title
                }
                AnimatedStatusText {
                    width: parent.width
                    text: root.description
                }
            }
            Item {
                id: trailingSlot

                x: values.isBeside ? parent.width - width : 0
                y: parent.height - height
                width: childrenRect.width
                height: childrenRect.height
            }
        }
        Item {
            id: bodySlot

            width: parent.width
            height: childrenRect.height
        }
        Item {
            visible: root.footer !== ""
            width: parent.width
            height: footer.y + footer.height

            Rectangle {
                width: parent.width
                height: 1
                color: Theme.borderDefault
            }
            OrvoText {
                id: footer

                objectName: "footer"
                y: 17
                width: parent.width
                wrapMode: Text.Wrap
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.footer
            }
        }
    }
}

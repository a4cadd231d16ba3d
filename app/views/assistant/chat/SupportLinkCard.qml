import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// A help article that belongs to a reply.
PressArea {
    id: root

    required property string title
    required property string summary
    required property string url

    QtObject {
        id: values

        readonly property string host: {
            const found = root.url.match(/^[a-z][a-z0-9+.-]*:\/\/(?:[^\/?#@]*@)?(?:www\.)?([^\/?#:]*)/i);
            return found ? found[1] : "";
        }
        property real arrival

        NumberAnimation on arrival {
            to: 1
            duration: Motion.reduced ? 0 : 260
            easing.type: Easing.OutCubic
        }
    }

    implicitHeight: Math.max(texts.height + 16, 64)
    opacity: values.arrival
    cursorShape: Qt.PointingHandCursor
    Accessible.role: Accessible.Link
    Accessible.name: "Support article: " + root.title + ". Opens " + values.host + " in your browser."
    Accessible.onPressAction: root.click()
    onClicked: ExternalLinks.openForeign(root.url)

    Rectangle {
        y: 6 * (1 - values.arrival)
        width: parent.width
        height: parent.height
        radius: 8
        color: Theme.bg2
        border.color: root.hovered ? Theme.brandPrimary : Theme.borderDefault

        Behavior on border.color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
        Rectangle {
            x: 1
            y: 1
            width: 64
            height: parent.height - 2
            radius: 7
            color: Theme.bg3

            OrvoIcon {
                anchors.centerIn: parent
                scale: root.hovered ? 1.08 : 1
                name: "link"
                color: Theme.accent

                Behavior on scale {
                    NumberAnimation {
                        duration: Motion.reduced ? 0 : 120
                    }
                }
            }
        }
        Column {
            id: texts

            x: 73
            y: 8
            width: parent.width - x - 8
            spacing: 4

            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyMediumM
                text: root.title
            }
            OrvoText {
                width: parent.width
                visible: root.summary !== ""
                wrapMode: Text.Wrap
                maximumLineCount: 2
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.summary
            }
            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: Theme.infoText
                text: values.host
            }
        }
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The content of the dialog that says what a new version brought. `items` is a list of WhatsNewItem.
FocusScope {
    id: root

    required property var items
    required property whatsNewStrings strings

    signal learnMore(item: whatsNewItem)
    signal seeAllChanges

    QtObject {
        id: values

        readonly property bool caughtUp: root.items.length === 0
        readonly property string subtitle: {
            if (root.strings.versionLabel === "")
                return root.strings.subtitle;
            return values.caughtUp ? root.strings.versionLabel : root.strings.versionLabel + " · " + root.strings.subtitle;
        }
    }

    implicitWidth: 480
    implicitHeight: Math.min(560, 0.8 * (Window.window ? Window.window.height : 700))
    Accessible.role: Accessible.Dialog
    Accessible.name: root.strings.title

    ModalSurface {
        anchors.fill: parent

        Item {
            OrvoText {
                id: title

                width: parent.width - 40
                look: TextStyles.headerL
                text: root.strings.title
            }
            OrvoText {
                id: subtitle

                objectName: "whats-new-subtitle"
                anchors.top: title.bottom
                anchors.topMargin: 4
                width: parent.width - 40
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                wrapMode: Text.Wrap
                text: values.subtitle
            }
            OrvoButton {
                objectName: "whats-new-close"
                anchors.right: parent.right
                anchors.rightMargin: -13
                y: -5
                variant: ButtonVariant.Ghost
                icon: "close"
                Accessible.name: "Close"
                onClicked: UIHelpers.close(root)
            }
            Item {
                anchors.top: subtitle.bottom
                anchors.bottom: footer.top
                anchors.topMargin: 16
                anchors.bottomMargin: 16
                width: parent.width

                ListView {
                    id: list

                    objectName: "whats-new-list"
                    anchors.fill: parent
                    visible: !values.caughtUp
                    clip: true
                    spacing: 8
                    boundsBehavior: Flickable.StopAtBounds
                    model: root.items

                    OrvoScrollbar {
                        view: list
                    }

                    delegate: WhatsNewCard {
                        required property whatsNewItem modelData

                        width: list.width
                        item: modelData
                        linkLabel: root.strings.learnMore
                        onLinkClicked: root.learnMore(modelData)
                    }
                }
                ScrollEdgeFade {
                    objectName: "topFade"
                    view: list
                }
                ScrollEdgeFade {
                    objectName: "bottomFade"
                    view: list
                    trailing: true
                }
                Column {
                    anchors.centerIn: parent
                    width: parent.width
                    visible: values.caughtUp
                    spacing: 4

                    WhatsNewIconTile {
                        anchors.horizontalCenter: parent.horizontalCenter
                        width: 40
                        icon: "check"
                    }
                    Item {
                        width: 1
                        height: 4
                    }
                    OrvoText {
                        anchors.horizontalCenter: parent.horizontalCenter
                        look: TextStyles.bodyMediumM
                        text: root.strings.caughtUpTitle
                    }
                    OrvoText {
                        width: parent.width
                        look: TextStyles.bodyRegularS
                        color: Theme.textSecondary
                        horizontalAlignment: Text.AlignHCenter
                        wrapMode: Text.Wrap
                        text: root.strings.caughtUpBody
                    }
                }
            }
            Row {
                id: footer

                anchors.right: parent.right
                anchors.bottom: parent.bottom
                spacing: 8

                OrvoButton {
                    objectName: "whats-new-guide"
                    variant: ButtonVariant.Ghost
                    label: root.strings.seeAllChanges
                    onClicked: root.seeAllChanges()
                }
                OrvoButton {
                    objectName: "whats-new-done"
                    label: root.strings.done
                    onClicked: UIHelpers.close(root)
                }
            }
        }
    }
}

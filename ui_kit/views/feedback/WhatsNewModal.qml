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

    component IconTile: Rectangle {
        id: tile

        property string icon

        radius: 8
        height: width
        color: Qt.alpha(Theme.brandPrimary, 0.12)

        OrvoIcon {
            anchors.centerIn: parent
            name: tile.icon
            size: OrvoIconSize.Small
            color: Theme.brandPrimary
        }
    }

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
                id: body

                anchors.top: subtitle.bottom
                anchors.bottom: footer.top
                anchors.topMargin: 16
                anchors.bottomMargin: 16
                width: parent.width

                ListView {
                    id: list

                    readonly property real rest: Math.max(0, contentHeight - height)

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

                    delegate: Rectangle {
                        id: card

                        required property whatsNewItem modelData

                        objectName: "whats-new-item-" + card.modelData.id
                        width: list.width
                        height: text.height + 32
                        radius: 12
                        color: Theme.bg2

                        IconTile {
                            x: 16
                            y: 16
                            width: 32
                            icon: card.modelData.icon
                        }
                        Column {
                            id: text

                            x: 60
                            y: 16
                            width: parent.width - 76
                            spacing: 4

                            OrvoText {
                                width: parent.width
                                look: TextStyles.bodyMediumM
                                wrapMode: Text.Wrap
                                text: card.modelData.title
                            }
                            OrvoText {
                                width: parent.width
                                look: TextStyles.bodyRegularS
                                color: Theme.textSecondary
                                wrapMode: Text.Wrap
                                text: card.modelData.body
                            }
                            PressArea {
                                id: link

                                readonly property color shade: link.hovered ? Theme.textSecondary : Theme.textPrimary

                                objectName: "learnMore" + card.modelData.id
                                visible: card.modelData.learnMoreUrl !== ""
                                width: linkText.implicitWidth + 20
                                height: 20
                                Accessible.role: Accessible.Link
                                Accessible.name: root.strings.learnMore
                                Accessible.onPressAction: link.clicked()
                                onClicked: root.learnMore(card.modelData)

                                HoverHandler {
                                    cursorShape: Qt.PointingHandCursor
                                }
                                OrvoText {
                                    id: linkText

                                    anchors.verticalCenter: parent.verticalCenter
                                    anchors.verticalCenterOffset: 2
                                    look: TextStyles.bodyMediumXS
                                    color: link.shade
                                    text: root.strings.learnMore
                                }
                                OrvoIcon {
                                    anchors.verticalCenter: linkText.verticalCenter
                                    anchors.right: parent.right
                                    name: "arrow_right"
                                    size: OrvoIconSize.Small
                                    color: link.shade
                                }
                            }
                        }
                    }
                }
                Rectangle {
                    width: parent.width
                    height: 32
                    opacity: list.rest > 0 ? Math.min(1, (list.contentY - list.originY) / 32) : 0

                    gradient: Gradient {
                        GradientStop {
                            position: 0
                            color: Theme.bg1
                        }
                        GradientStop {
                            position: 1
                            color: Qt.alpha(Theme.bg1, 0)
                        }
                    }
                }
                Rectangle {
                    anchors.bottom: parent.bottom
                    width: parent.width
                    height: 32
                    opacity: Math.min(1, (list.rest - list.contentY + list.originY) / 32)

                    gradient: Gradient {
                        GradientStop {
                            position: 0
                            color: Qt.alpha(Theme.bg1, 0)
                        }
                        GradientStop {
                            position: 1
                            color: Theme.bg1
                        }
                    }
                }
                Column {
                    anchors.centerIn: parent
                    width: parent.width
                    visible: values.caughtUp
                    spacing: 4

                    IconTile {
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

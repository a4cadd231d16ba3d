pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorShell
import Orvo.Kit

/// A group of shortcuts under its title.
Column {
    id: root

    required property shortcutGroup group

    spacing: 8

    OrvoText {
        x: 12
        look: TextStyles.bodyMediumS
        text: root.group.title
    }
    Rectangle {
        width: root.width
        height: rows.height
        radius: 12
        color: "transparent"
        border.color: Theme.borderDefault

        Column {
            id: rows

            width: parent.width

            Repeater {
                model: root.group.rows

                Item {
                    id: line

                    required property shortcutRow modelData
                    required property int index

                    width: rows.width
                    height: Math.max(description.height, keys.height) + 16
                    Accessible.role: Accessible.StaticText
                    Accessible.name: line.modelData.spoken

                    Rectangle {
                        width: parent.width
                        height: 1
                        visible: line.index > 0
                        color: Theme.borderDefault
                    }
                    OrvoText {
                        id: description

                        x: 12
                        anchors.verticalCenter: parent.verticalCenter
                        width: keys.x - x - 12
                        wrapMode: Text.Wrap
                        text: line.modelData.description
                    }
                    Row {
                        id: keys

                        anchors.right: parent.right
                        anchors.rightMargin: 12
                        anchors.verticalCenter: parent.verticalCenter

                        Repeater {
                            model: line.modelData.shortcuts

                            Row {
                                id: shortcut

                                required property orvoShortcut modelData
                                required property int index

                                OrvoText {
                                    anchors.verticalCenter: parent.verticalCenter
                                    visible: shortcut.index > 0
                                    leftPadding: 4
                                    rightPadding: 4
                                    color: Theme.textSecondary
                                    text: "/"
                                }
                                OrvoShortcutKeys {
                                    shortcut: shortcut.modelData
                                }
                            }
                        }
                    }
                }
            }
        }
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// The takes of one correction: listen to them, choose one, or ask for others.
PopoverBackground {
    id: root

    required property OpenEdit edit

    objectName: "takeList"
    padding: 9 // With the border.

    Column {
        id: column

        width: 265 - 18
        spacing: 4

        Repeater {
            model: root.edit.takeCount

            BaseListItem {
                id: row

                required property int index
                readonly property int take: row.index + 1

                objectName: "take" + row.take
                width: column.width
                title: root.edit.takeLabel(row.take)
                subtitle: root.edit.takeSubtitle(row.take)
                leading: PreviewOrb {
                    width: 24
                    height: 24
                    seed: root.edit.orbSeed(row.take)
                    active: root.edit.playingTake === row.take
                }
                trailing: Row {
                    spacing: 8

                    OrvoIcon {
                        anchors.verticalCenter: parent.verticalCenter
                        size: OrvoIconSize.Small
                        name: "check"
                        color: Theme.brandPrimary
                        opacity: root.edit.selectedTake === row.take ? 1 : 0
                    }
                    OrvoIconButton {
                        objectName: "play" + row.take
                        icon: root.edit.playingTake === row.take ? "pause" : "play"
                        Accessible.name: (root.edit.playingTake === row.take ? "Stop " : "Play ") + row.title
                        onClicked: root.edit.togglePlaying(row.take)
                    }
                }
                onClicked: root.edit.selectTake(row.take)
            }
        }
        Item {
            width: 1
            height: 4
        }
        OrvoButton {
            objectName: "regenerateTakes"
            width: column.width
            size: ButtonSize.Small
            variant: ButtonVariant.Outlined
            icon: "arrow_rotate"
            label: "Regenerate"
            onClicked: root.edit.regenerate()
        }
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Icons"

    Flow {
        width: parent.width
        spacing: 8

        Repeater {
            model: GallerySections.icons

            Column {
                id: cell

                required property string modelData

                width: 148
                spacing: 2

                Row {
                    spacing: 8

                    OrvoIcon {
                        anchors.bottom: parent.bottom
                        name: cell.modelData
                        size: OrvoIconSize.XSmall
                        color: Theme.iconPrimary
                    }
                    OrvoIcon {
                        anchors.bottom: parent.bottom
                        name: cell.modelData
                        size: OrvoIconSize.Small
                        color: Theme.iconPrimary
                    }
                    OrvoIcon {
                        anchors.bottom: parent.bottom
                        name: cell.modelData
                        color: Theme.iconPrimary
                    }
                    OrvoIcon {
                        name: cell.modelData
                        size: OrvoIconSize.Large
                        color: Theme.iconPrimary
                    }
                }
                OrvoText {
                    look: TextStyles.bodyRegularXS
                    color: Theme.textSecondary
                    text: cell.modelData
                }
            }
        }
    }
}

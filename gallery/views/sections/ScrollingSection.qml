import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Scrolling"

    GalleryRow {
        caption: "Scroll bars"

        Rectangle {
            width: 300
            height: 180
            radius: 12
            color: Theme.bg2

            ListView {
                id: list

                anchors.fill: parent
                anchors.margins: 8
                clip: true
                model: 60
                delegate: OrvoText {
                    required property int index

                    text: "Recording " + index
                }

                OrvoScrollbar {
                    view: list
                    hovered: true
                }
            }
        }
    }
}

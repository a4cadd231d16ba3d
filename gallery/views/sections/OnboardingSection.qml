pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    title: "Guided tours and quick keys"

    GalleryRow {
        caption: "Coach marks"
        gap: 32

        Repeater {
            model: [CoachMarkDirection.Above, CoachMarkDirection.Below, CoachMarkDirection.Left, CoachMarkDirection.Right]

            CoachMarkPopover {
                required property int modelData

                direction: modelData
                caretCenter: 40
                showCaret: true
                icon: "bookmark"
                title: "Jump between topics"
                body: "We break the recording into topics, so that you find the part you look for."
            }
        }
    }
    GalleryRow {
        caption: "Results"
        gap: 32

        IndexNavigator {
            currentIndex: 2
            total: 12
        }
        IndexNavigator {
            currentIndex: 0
            total: 1
        }
        IndexNavigator {
            currentIndex: 0
            total: 0
        }
    }
}

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    property string vote
    property int count: 120

    title: "Feedback and news"

    GalleryRow {
        caption: "Thumbs"

        FeedbackThumbsRow {
            label: "Was this helpful?"
            selected: root.vote
            onFeedback: vote => root.vote = vote
        }
        FeedbackThumbsRow {
            selected: "negative"
        }
        FeedbackThumbsRow {
            acknowledged: true
        }
    }
    GalleryRow {
        caption: "Counter"

        CounterPopover {
            value: root.count + " ms"
            label: "Breath length"
            canReset: root.count !== 120
            onDecreased: root.count -= 10
            onIncreased: root.count += 10
            onReset: root.count = 120
        }
        CounterPopover {
            value: "0 ms"
            label: "Breath length"
            canDecrease: false
            decreaseTooltip: "This breath cannot be shortened further"
        }
    }
    GalleryRow {
        caption: "Match"

        SearchMatchText {
            width: 300
            text: "Interview with an inventor"
            query: "in"
        }
        SearchMatchText {
            width: 120
            text: "Interview with an inventor"
            query: "VENT"
        }
    }
    GalleryRow {
        caption: "What's new"

        WhatsNewModal {
            width: 480
            height: 460
            items: GallerySamples.news
            strings: GallerySamples.newsTexts
        }
        WhatsNewModal {
            width: 480
            height: 300
            items: []
            strings: GallerySamples.newsTexts
        }
    }
}

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Fields"

    GalleryRow {
        caption: "OrvoTextField with a label: empty, filled, wrong"

        OrvoTextField {
            objectName: "empty"
            label: "First name"
            hint: "As it is spoken"
        }
        OrvoTextField {
            objectName: "filled"
            label: "First name"
            text: "Ada"
        }
        OrvoTextField {
            label: "E-mail"
            text: "ada@"
            errorText: "This is no e-mail address. Write it like name@example.com, and leave out what is around it."
        }
    }
    GalleryRow {
        caption: "OrvoTextField without a label"

        OrvoTextField {
            hint: "File name"
        }
        OrvoTextField {
            text: "Episode 12"
            enabled: false
        }
        OrvoTextField {
            text: "Episode 12"
            autofocus: true
        }
    }
    GalleryRow {
        caption: "SearchField: empty, with a text, finding, found nothing"

        SearchField {
            hint: "Search"
        }
        SearchField {
            text: "interview"
        }
        SearchField {
            width: 320
            pill: true
            iconSize: OrvoIconSize.Small
            text: "word"
            matchCount: 12
            currentMatchIndex: 2
        }
        SearchField {
            width: 320
            pill: true
            iconSize: OrvoIconSize.Small
            text: "wrod"
            matchCount: 0
        }
    }
    GalleryRow {
        caption: "InlineEditableText: heading, with a hint, by double click"
        gap: 40

        InlineEditableText {
            id: title

            width: 260
            look: TextStyles.headerL
            text: "A title to edit"
            maxLines: 1
            onSubmitted: text => title.text = text
        }
        InlineEditableText {
            id: summary

            width: 260
            text: ""
            placeholder: "Add a description..."
            allowEmpty: true
            onSubmitted: text => summary.text = text
        }
        InlineEditableText {
            id: track

            width: 160
            text: "Track 1"
            maxLines: 1
            doubleTapToEdit: true
            onSubmitted: text => track.text = text
        }
    }
    GalleryRow {
        caption: "Text that is read and text that is edited stand alike"

        OrvoText {
            width: 300
            wrapMode: Text.Wrap
            text: "Two lines of the same text, once as it is read and once as it is edited."
        }
        InlineEditableText {
            width: 300
            text: "Two lines of the same text, once as it is read and once as it is edited."
        }
    }
}

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Dialogs"

    GalleryRow {
        caption: "Questions"

        ConfirmationModal {
            width: implicitWidth
            height: implicitHeight
            title: "Delete recording?"
            description: "It goes to the trash, where you can recover it for 30 days."
            actionText: "Delete"
            destructive: true
        }
        ConfirmationModal {
            width: implicitWidth
            height: implicitHeight
            title: "Leave without saving?"
            description: "Your changes to this preparation are not saved yet."
            actions: [
                {
                    label: "Leave"
                },
                {
                    label: "Save and leave",
                    primary: true
                }
            ]
        }
        ConfirmationModal {
            width: implicitWidth
            height: implicitHeight
            title: "This project has been changed elsewhere"
            description: "Which version do you want to go on with?"
            dismissible: false
            actions: [
                {
                    label: "Keep mine",
                    primary: true
                },
                {
                    label: "Remove mine",
                    destructive: true
                },
                {
                    label: "Decide later"
                }
            ]
        }
    }
    GalleryRow {
        caption: "Text"

        TextInputModal {
            width: implicitWidth
            height: implicitHeight
            title: "Rename composition"
            label: "Name"
            initialValue: "First cut"
            autofocus: false
        }
        TextInputModal {
            width: implicitWidth
            height: implicitHeight
            title: "Delete account"
            label: "Type your e-mail address"
            actionText: "Delete"
            destructive: true
            autofocus: false
        }
    }
    GalleryRow {
        caption: "Sheet"

        BaseBottomSheet {
            width: 375
            height: implicitHeight

            Item {
                implicitHeight: 80

                OrvoText {
                    anchors.centerIn: parent
                    text: "Content of the sheet"
                }
            }
        }
    }
    GalleryRow {
        caption: "Try it"

        OrvoButton {
            variant: ButtonVariant.Secondary
            label: "Ask"
            onClicked: question.show()

            AdaptiveModal {
                id: question

                onClosed: answer => OrvoToast.notify("Answer: " + answer)

                ConfirmationModal {
                    title: "Empty the trash?"
                    description: "This can't be undone."
                    actionText: "Empty"
                    destructive: true
                }
            }
        }
        OrvoButton {
            variant: ButtonVariant.Secondary
            label: "What's new"
            onClicked: news.show()

            AdaptiveModal {
                id: news

                width: 480

                WhatsNewModal {
                    items: GallerySamples.news
                    strings: GallerySamples.newsTexts
                }
            }
        }
    }
}

import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// Says that a recording isn't in English, for which everything is made.
OrvoStatusBanner {
    id: root

    required property RecordingDetails recording

    objectName: "languageNotice"
    icon: "translate"
    title: root.recording.foreignInPart ? `Parts of this recording appear to be in ${root.recording.foreignLanguage}` : `This recording appears to be in ${root.recording.foreignLanguage}`
    message: root.recording.foreignInPart ? `Tambrel Studio is tuned for English, so the ${root.recording.foreignLanguage} parts of the transcript may be less accurate.` : "Tambrel Studio is tuned for English, so the transcript, corrections and summary may be less accurate."
    action: OrvoButton {
        objectName: "dismissLanguageNotice"
        variant: ButtonVariant.Outlined
        label: "Got it"
        onClicked: root.recording.dismissLanguageNotice()
    }
}

import QtQuick
import Orvo.AppL10n
import Orvo.HomeViews
import Orvo.Kit

/// Says that a recording isn't in English, for which everything is made.
OrvoStatusBanner {
    id: root

    required property RecordingDetails recording

    objectName: "languageNotice"
    icon: "translate"
    title: root.recording.foreignInPart ? AppLocalizations.languageNoticePartialTitle(root.recording.foreignLanguage) : AppLocalizations.languageNoticeTitle(root.recording.foreignLanguage)
    message: root.recording.foreignInPart ? AppLocalizations.languageNoticePartialDescription(root.recording.foreignLanguage) : "Tambrel Studio is tuned for English, so the transcript, corrections and summary may be less accurate."
    action: OrvoButton {
        objectName: "dismissLanguageNotice"
        variant: ButtonVariant.Outlined
        label: "Got it"
        onClicked: root.recording.dismissLanguageNotice()
    }
}

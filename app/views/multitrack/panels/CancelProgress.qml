import Orvo.Kit

/// Ends what a progress bar shows.
OrvoButton {
    required property bool cancelling

    size: ButtonSize.Small
    variant: ButtonVariant.Ghost
    usable: !cancelling
    label: cancelling ? "Cancelling…" : "Cancel"
}

import QtQuick
import Orvo.Kit

/// A line that says what is missing.
OrvoText {
    look: TextStyles.bodyRegularS
    color: Theme.textSecondary
    wrapMode: Text.Wrap
}

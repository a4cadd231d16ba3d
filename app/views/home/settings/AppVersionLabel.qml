import QtQuick
import Orvo.AppL10n
import Orvo.Kit

/// Which build runs, below the menu of the settings.
OrvoText {
    horizontalAlignment: Text.AlignHCenter
    look: TextStyles.bodyRegularXS
    color: Theme.textTertiary
    text: Qt.application.version === "" ? "" : AppLocalizations.profileVersionLabel(Qt.application.version)
}

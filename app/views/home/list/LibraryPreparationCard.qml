import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.MultitrackViews

/// A preparation that hasn't become a recording yet, among the recordings.
PreparationCard {
    id: root

    required property AccountHolders account
    required property multitrackPreparation preparation
    required property bool isMultitrack

    objectName: "card " + root.preparation.id
    title: root.preparation.title
    isLocal: !files.isKnown || files.isHere
    isSelected: root.account.navigation.section === NavigationSection.Multitrack && root.account.multitrack.selected.id === root.preparation.id
    subtitle: Row {
        spacing: 12

        OrvoText {
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: TimeFormats.shortDate(root.preparation.editedAt)
        }
        MultitrackTag {
            visible: root.isMultitrack
        }
    }
    actions: () => MultitrackActions.menuOf(root.account.multitrack, root.account.podcastActions, root.preparation)
    onClicked: root.account.selection.openPreparation(root.preparation)

    PreparationDownload {
        id: files

        session: root.account.session
        multitrack: root.account.multitrack
        preparation: root.preparation
    }
}

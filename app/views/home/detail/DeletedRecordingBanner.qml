import QtQuick
import Orvo.AppL10n
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews

/// Above the page of a recording, as long as it's in the trash.
Lazy {
    id: root

    required property AccountHolders account
    required property recording recording

    active: root.recording.isDeleted

    DeletedItemBanner {
        message: AppLocalizations.deletedBannerMessage(root.recording.deletedAt, "recording")
        onRecovered: root.account.podcastActions.recover(root.recording)
        onRemoved: root.account.podcastActions.removeForGood(root.recording)
    }
}

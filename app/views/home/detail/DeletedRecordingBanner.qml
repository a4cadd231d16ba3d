pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews

/// Above the page of a recording that lies in the trash: when it goes for good, and the ways out.
Lazy {
    id: root

    required property AccountHolders account
    required property recording deleted

    active: root.deleted.isDeleted

    DeletedItemBanner {
        message: AppLocalizations.deletedBannerMessage(root.deleted.deletedAt, "recording")
        onRecovered: root.account.podcastActions.recover(root.deleted)
        onRemoved: root.account.podcastActions.removeForGood(root.deleted)
    }
}

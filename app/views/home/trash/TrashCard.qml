pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews

/// One deleted recording or person, with when it was deleted.
BaseCard {
    id: root

    required property AccountHolders account
    required property trashRow item

    objectName: "deleted " + root.title
    title: root.item.isPerson ? root.item.contact.fullName : root.item.recording.title
    backgroundColor: Theme.bg1
    leading: Lazy {
        active: root.item.isPerson

        ContactAvatar {
            contacts: root.account.contacts
            person: root.item.contact
        }
    }
    subtitle: OrvoText {
        look: root.item.isPerson ? TextStyles.bodyRegularS : TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: root.item.deletedAt
    }
    actions: () => root.item.isPerson ? root.account.contactActions.deletedMenuActions(root.item.contact) : root.account.podcastActions.deletedMenuActions(root.item.recording)
    onClicked: {
        if (root.item.isPerson)
            root.account.selection.clickContact(root.item.contact);
        else
            root.account.selection.clickRecording(root.item.recording, null);
    }
}

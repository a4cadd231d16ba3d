import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// A person of a recording. A click on the badge makes them its host, or a guest again.
ContactCard {
    id: root

    required property AccountHolders account
    required property contact person
    required property string recordingId

    fullName: root.person.fullName
    jobTitle: root.person.jobTitle
    avatarPath: picture.avatarPath
    avatarColor: ContactLook.avatarColor(root.person)
    showRole: !root.isDeleted
    showActionsButton: true
    actions: () => root.isDeleted ? root.account.contactActions.deletedMenuActions(root.person) : root.account.contactActions.menuActions(root.person)
    onRoleToggled: root.account.contactActions.toggleHost(root.person, root.recordingId)
    onClicked: if (!root.isDeleted)
        root.account.detailPane.pushContact(root.person)

    WatchedContact {
        id: picture

        contacts: root.account.contacts
        initial: root.person
    }
}

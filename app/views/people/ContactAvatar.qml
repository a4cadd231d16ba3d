import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// Somebody's picture in a list, as it is now.
Avatar {
    id: root

    required property ContactCubit contacts
    required property contact person

    size: AvatarSize.Xl
    name: root.person.displayName
    imagePath: watched.avatarPath
    color: ContactLook.avatarColor(root.person)

    WatchedContact {
        id: watched

        contacts: root.contacts
        initial: root.person
    }
}

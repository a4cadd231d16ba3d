pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "People"

    GalleryRow {
        caption: "Avatar: initials in every size"

        Repeater {
            model: [AvatarSize.Sm, AvatarSize.Md, AvatarSize.Xl, AvatarSize.Display, AvatarSize.Xxl]

            Avatar {
                required property int modelData

                size: modelData
                name: "Grace Hopper"
            }
        }
    }
    GalleryRow {
        caption: "The eight identity colours"

        Repeater {
            model: ["#B571D6", "#DD72BE", "#BE8B7B", "#E59533", "#F6E26E", "#59B982", "#54ADA4", "#3BA4D7"]

            Avatar {
                required property string modelData

                size: AvatarSize.Xl
                name: "Ada"
                color: modelData
            }
        }
    }
    GalleryRow {
        caption: "Add, unassigned, unassigned with a colour, nobody, a missing image, an image"

        Avatar {
            size: AvatarSize.Xl
            add: true
        }
        Avatar {
            size: AvatarSize.Xl
            unassigned: true
        }
        Avatar {
            size: AvatarSize.Xl
            unassigned: true
            color: "#3BA4D7"
        }
        Avatar {
            size: AvatarSize.Xl
        }
        Avatar {
            size: AvatarSize.Xl
            name: "Alan Turing"
            imagePath: "missing.png"
        }
        Avatar {
            size: AvatarSize.Xl
            imagePath: ":/ui_kit/assets/icons/icon_studio_mark.svg"
        }
        Avatar {
            add: true
        }
        Avatar {
            unassigned: true
        }
        Avatar {}
    }
    GalleryRow {
        caption: "A speaker: linked, not linked, with a ring"

        Avatar {
            name: "Mary Smith"
            isSpeaker: true
            color: "#59B982"
        }
        Avatar {
            name: "Speaker 1"
            isSpeaker: true
            color: "#59B982"
            unlinked: true
        }
        Avatar {
            name: "Speaker 1"
            isSpeaker: true
            color: "#59B982"
            ringColor: Theme.textPrimary
        }
    }
    GalleryRow {
        caption: "OrvoRoleBadge: shown, and to be changed"

        OrvoRoleBadge {
            isHost: true
        }
        OrvoRoleBadge {
            isHost: false
        }
        OrvoRoleBadge {
            id: role

            objectName: "role"
            isHost: false
            canToggle: true
            onToggled: role.isHost = !role.isHost
        }
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The card of a person. Without `assigned` it offers to choose one.
BaseCard {
    id: root

    property string fullName
    property string jobTitle
    property string avatarPath
    /// The person's identity colour. Transparent: none is known.
    property color avatarColor: "transparent"
    property bool assigned: true
    property bool isHost: false
    /// Shows whether the person is the host or a guest, and lets it be changed.
    property bool showRole: false
    /// The tour's step that points at the role.
    property string onboardingStepId

    signal roleToggled

    title: root.assigned ? root.fullName : "Unassigned"
    leading: [
        Avatar {
            visible: root.assigned
            size: AvatarSize.Xl
            name: root.fullName
            imagePath: root.avatarPath
            color: root.avatarColor
        },
        Lazy {
            active: !root.assigned

            Rectangle {
                implicitWidth: 40
                implicitHeight: 40
                radius: 20
                color: Theme.bg2
                border.width: 1.67
                border.color: Theme.bg6

                OrvoIcon {
                    anchors.centerIn: parent
                    name: "user_add"
                    color: Theme.textSecondary
                }
            }
        }
    ]
    subtitle: Lazy {
        width: parent ? parent.width : 0
        active: root.jobTitle !== ""

        OrvoText {
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            elide: Text.ElideRight
            text: root.jobTitle
        }
    }
    trailing: Lazy {
        active: root.showRole

        OrvoRoleBadge {
            objectName: "role"
            isHost: root.isHost
            canToggle: true
            onToggled: root.roleToggled()

            OnboardingTarget {
                stepId: root.onboardingStepId
            }
        }
    }
}

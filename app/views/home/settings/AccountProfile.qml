import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// The user's own contact, and below it how to log out and how to delete the account.
Flickable {
    id: root

    required property AccountCubit account

    objectName: "accountProfile"
    contentHeight: column.height + DetailPaneMetrics.bottomRoom
    boundsBehavior: Flickable.StopAtBounds
    clip: true

    OrvoScrollbar {
        view: root
    }
    Column {
        id: column

        x: 12
        width: root.width - 24
        spacing: 24

        Column {
            width: parent.width
            spacing: 4

            Avatar {
                objectName: "accountPicture"
                anchors.horizontalCenter: parent.horizontalCenter
                size: AvatarSize.Xxl
                name: root.account.contact.fullName
                imagePath: root.account.avatarPath
                color: ContactLook.avatarColor(root.account.contact)
            }
            Item {
                width: 1
                height: 12
            }
            OrvoText {
                objectName: "accountName"
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                look: TextStyles.headerL
                text: root.account.contact.fullName
                Accessible.role: Accessible.Heading
            }
            OrvoText {
                objectName: "accountJob"
                visible: text !== ""
                width: parent.width
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.account.contact.jobTitle
            }
        }
        AdditionalInfoSection {
            email: root.account.contact.email
        }
        SettingsDivider {}
        SettingRow {
            title: "Log Out from Account"
            description: "Safely end your session and protect your information by logging out."

            OrvoButton {
                objectName: "logOut"
                variant: ButtonVariant.Secondary
                usable: !root.account.busy
                label: "Log Out"
                onClicked: AccountExit.logOut(root.account)
            }
        }
        SettingsDivider {}
        SettingRow {
            title: "Delete Account"
            description: "Permanently remove your account and all associated data. This action cannot be undone."

            OrvoButton {
                objectName: "deleteAccount"
                variant: ButtonVariant.Ghost
                destructive: true
                usable: !root.account.busy
                label: "Delete Account"
                onClicked: AccountExit.deleteAccount(root.account)
            }
        }
    }
}

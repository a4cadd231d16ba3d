pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.PeopleViews

/// The page of one person: who they are, and where they are heard.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    /// As it was when it was chosen.
    required property contact initial

    readonly property contact person: watched.contact

    narrow: true
    topBarSpacing: 40
    onBack: root.account.detailPane.pop()
    banner: Lazy {
        width: root.width
        active: root.person.isDeleted

        DeletedItemBanner {
            message: AppLocalizations.deletedBannerMessage(root.person.deletedAt, "person")
            onRecovered: root.account.contactActions.recover(root.person)
            onRemoved: root.account.contactActions.removeForGood(root.person)
        }
    }
    actions: [
        OrvoButton {
            objectName: "addPerson"
            visible: !root.canGoBack && !root.person.isDeleted
            variant: ButtonVariant.Secondary
            label: "Add New"
            onClicked: root.account.contactActions.showCreateModal()
        },
        BurgerMenu {
            id: menu

            groups: root.person.isDeleted ? [] : root.account.contactActions.menuActions(root.person)

            PageKey {
                // The menu of several that are selected is that of their cards.
                enabled: root.canGoBack || root.account.contacts.selectedContactIds.length < 2
                key: Qt.Key_Menu
                onPressed: menu.show()
            }
        }
    ]

    WatchedContact {
        id: watched

        contacts: root.account.contacts
        initial: root.initial
    }
    Column {
        id: header

        width: parent.width
        spacing: 8

        Item {
            width: parent.width
            height: picture.height + 4

            Avatar {
                id: picture

                anchors.horizontalCenter: parent.horizontalCenter
                size: AvatarSize.Display
                name: root.person.fullName
                imagePath: watched.avatarPath
                color: ContactLook.avatarColor(root.person)
            }
        }
        OrvoText {
            objectName: "personName"
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerL
            text: root.person.fullName
            Accessible.role: Accessible.Heading
        }
        OrvoText {
            width: parent.width
            visible: text !== ""
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            text: root.person.jobTitle
        }
        EmailLink {
            anchors.horizontalCenter: parent.horizontalCenter
            width: Math.min(implicitWidth, parent.width)
            visible: address !== ""
            address: root.person.email
        }
    }
    OrvoText {
        id: heading

        anchors.top: header.bottom
        anchors.topMargin: 40
        width: parent.width
        look: TextStyles.headerM
        elide: Text.ElideRight
        text: "Appears In"
    }
    AppearsInGrid {
        anchors.top: heading.bottom
        anchors.topMargin: 16
        anchors.bottom: parent.bottom
        width: parent.width
        account: root.account
        contactId: root.person.id
    }
}

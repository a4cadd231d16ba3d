pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// Home's middle column in the settings: their pages, and which build runs.
Item {
    id: root

    required property NavigationCubit navigation

    QtObject {
        id: values

        readonly property string page: root.navigation.profileItem || "account"
    }
    ListKeys {
        rows: list
        onStepped: places => {
            const next = list.model[list.model.findIndex(item => item.page === values.page) + places];
            if (next)
                root.navigation.selectProfileMenuItem(next.page);
        }
    }
    ListView {
        id: list

        anchors.top: parent.top
        anchors.bottom: version.top
        anchors.bottomMargin: 8
        width: parent.width - 11
        topMargin: 16
        spacing: 4
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: [
            {
                icon: "user_add",
                title: "Account",
                page: "account"
            },
            {
                icon: "color_palette",
                title: "Appearance",
                page: "appearance"
            },
            {
                icon: "volume_full",
                title: "Audio",
                page: "audio"
            },
            {
                icon: "local_drive",
                title: "Data & Storage",
                page: "local_storage"
            },
            {
                icon: "credit_card",
                title: "Plan & billing",
                page: "storage",
                comingSoon: true
            },
            {
                icon: "translate",
                title: "Language",
                page: "language",
                comingSoon: true
            },
            {
                icon: "shield",
                title: "Privacy & Support",
                page: "privacy"
            }
        ]
        delegate: BaseListItem {
            id: item

            required property var modelData

            objectName: "settings " + item.modelData.page
            width: list.width
            height: 44
            title: item.modelData.title
            baseColor: Theme.bg1
            selectedColor: Theme.bg3
            isSelected: values.page === item.modelData.page
            leading: OrvoIcon {
                name: item.modelData.icon
                size: OrvoIconSize.Small
                color: Theme.iconPrimary
            }
            trailing: ComingSoonBadge {
                visible: item.modelData.comingSoon === true
                width: visible ? implicitWidth : 0
            }
            onClicked: root.navigation.selectProfileMenuItem(item.modelData.page)
        }

        OrvoScrollbar {
            view: list
        }
    }
    AppVersionLabel {
        id: version

        anchors.bottom: parent.bottom
        anchors.bottomMargin: 16
        width: parent.width - 11
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// The settings page "Account": who is signed in, and the two ways out.
Item {
    id: root

    required property AccountHolders account

    QtObject {
        id: values

        readonly property AccountCubit account: root.account.account
        readonly property bool isBusy: values.account.busy
        readonly property bool isLoading: values.account.status === AccountStatus.Loading
        readonly property bool hasFailed: values.account.status === AccountStatus.Error
        // Data that is read again stays on show meanwhile.
        readonly property bool showsContact: values.account.hasContact && !values.hasFailed
    }
    Lazy {
        anchors.fill: parent
        active: values.showsContact

        DetailPaneLayout {
            actions: OrvoButton {
                objectName: "editAccount"
                variant: ButtonVariant.Secondary
                label: "Edit"
                onClicked: root.account.contactActions.showEditModal(values.account.contact)
            }

            AccountProfile {
                anchors.fill: parent
                account: values.account
            }
        }
    }
    ProgressSpinner {
        anchors.centerIn: parent
        visible: values.isLoading && !values.showsContact
        size: ProgressSpinnerSize.Medium
    }
    Column {
        anchors.centerIn: parent
        width: parent.width - 48
        visible: !values.isLoading && !values.showsContact
        spacing: 16

        OrvoText {
            objectName: "accountMessage"
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            color: values.hasFailed ? Theme.error : Theme.textPrimary
            text: !values.hasFailed ? "No account data available" : values.account.errorMessage || "Failed to load account"
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            OrvoButton {
                objectName: "retryAccount"
                visible: values.hasFailed
                variant: ButtonVariant.Secondary
                label: "Retry"
                onClicked: values.account.retry()
            }
            OrvoButton {
                objectName: "logOutAnyway"
                usable: !values.isBusy
                label: "Log Out"
                onClicked: AccountExit.logOut(values.account)
            }
        }
    }
}

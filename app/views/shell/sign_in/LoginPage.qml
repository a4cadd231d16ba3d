import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.ShellViews

/// Signs the user in or makes a new account, both in the browser.
Rectangle {
    id: root

    required property LoginCubit login

    color: Theme.bg0
    Keys.onEscapePressed: Window.activeFocusItem.focus = false  // Enter signs in again.

    Column {
        id: form

        anchors.verticalCenter: parent.verticalCenter
        x: (root.width / 2 - width) / 2
        width: Math.min(root.width / 2 - 48, 400)

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerXL
            text: "Welcome to Tambrel Studio"
        }
        OrvoText {
            width: parent.width
            topPadding: look.glyphShift + 8
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            color: Theme.textSecondary
            text: "Make your podcast sound its best. Record, edit and publish in one place."
        }
        Item {
            visible: root.login.message !== ""
            width: parent.width
            implicitHeight: banner.height + 24

            LoginErrorBanner {
                id: banner

                objectName: "loginError"
                y: 24
                width: parent.width
                message: root.login.message
            }
        }
        Item {
            visible: root.login.hasMissingUpload
            width: parent.width
            implicitHeight: discard.height + 16

            PageButton {
                id: discard

                objectName: "discardUpload"
                y: 16
                anchors.horizontalCenter: parent.horizontalCenter
                variant: ButtonVariant.Secondary
                size: ButtonSize.Medium
                label: "Discard upload"
                usable: !root.login.isSigningIn && !root.login.isDiscarding
                loading: root.login.isDiscarding
                onClicked: root.login.discardMissingUploads()
            }
        }
        OrvoText {
            width: parent.width
            topPadding: look.glyphShift + 32
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Already on the waitlist? You'll still need to create an account first."
        }
        Item {
            width: parent.width
            implicitHeight: buttons.height + 16

            Column {
                id: buttons

                y: 16
                width: parent.width
                spacing: 12

                PageButton {
                    objectName: "signIn"
                    width: parent.width
                    fullWidth: true
                    size: ButtonSize.Large
                    label: "Sign in"
                    tooltip: "Sign in"
                    shortcut: OrvoShortcuts.of("Enter")
                    usable: !root.login.isSigningIn
                    loading: root.login.isSigningIn && !root.login.isSigningUp
                    onClicked: root.login.signIn()

                    PageKey {
                        enabled: !root.login.isSigningIn
                        key: Qt.Key_Return
                        onPressed: root.login.signIn()
                    }
                }
                PageButton {
                    objectName: "signUp"
                    width: parent.width
                    fullWidth: true
                    variant: ButtonVariant.Secondary
                    size: ButtonSize.Large
                    label: "Create account"
                    usable: !root.login.isSigningIn
                    loading: root.login.isSigningUp
                    onClicked: root.login.signUp()
                }
            }
        }
        LoginWait {
            visible: root.login.isWaitingForBrowser
            width: parent.width
            login: root.login
        }
        Item {
            width: parent.width
            implicitHeight: consent.height + 24

            Column {
                id: consent

                y: 24
                anchors.horizontalCenter: parent.horizontalCenter

                OrvoText {
                    anchors.horizontalCenter: parent.horizontalCenter
                    look: TextStyles.bodyRegularS
                    color: Theme.textSecondary
                    text: "By signing in or creating an account, you agree to the"
                }
                Row {
                    anchors.horizontalCenter: parent.horizontalCenter

                    LinkText {
                        objectName: "terms"
                        look: TextStyles.bodyRegularS
                        text: "Terms and Conditions"
                        onClicked: ExternalLinks.openTerms()
                    }
                    OrvoText {
                        look: TextStyles.bodyRegularS
                        color: Theme.textSecondary
                        text: " and "
                    }
                    LinkText {
                        objectName: "privacy"
                        look: TextStyles.bodyRegularS
                        text: "Privacy Policy"
                        onClicked: ExternalLinks.openPrivacy()
                    }
                    OrvoText {
                        look: TextStyles.bodyRegularS
                        color: Theme.textSecondary
                        text: "."
                    }
                }
            }
        }
    }
    HeroWaveformPanel {
        x: root.width / 2
        width: root.width / 2
        height: root.height
        intensity: 1.5

        OrvoIcon {
            anchors.centerIn: parent
            width: 120
            height: 120
            name: "studio_mark"
            color: Theme.textPrimary
            Accessible.ignored: true
        }
    }
}

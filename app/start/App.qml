pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews
import Orvo.TourViews

/// Everything in the window: the first screen, as the session has it.
Rectangle {
    id: root

    required property WindowHolders holders

    color: Theme.bg0

    Lazy {
        anchors.fill: parent
        active: root.holders.route === RootRoute.Loading

        TambrelStudioLoadingScreen {
            title: "Loading..."
            message: root.holders.session.status === PowerSyncStatus.Initial ? "Checking login status..." : "Setting up database..."
        }
    }
    Lazy {
        anchors.fill: parent
        active: root.holders.route === RootRoute.Login

        LoginPage {
            login: root.holders.login
        }
    }
    Lazy {
        anchors.fill: parent
        active: root.holders.route === RootRoute.Synchronising

        TambrelStudioLoadingScreen {
            title: "Synchronising your account…"
            message: "This can take a moment on first sign-in or a slow network."
        }
    }
    Lazy {
        anchors.fill: parent
        active: root.holders.route === RootRoute.Failed

        AccountFailure {
            login: root.holders.login
            message: root.holders.session.errorMessage
        }
    }
    Lazy {
        anchors.fill: parent
        active: root.holders.route === RootRoute.Home && root.holders.account !== null

        OnboardingHost {
            tours: root.holders.onboarding

            AppWindowMenuBar {
                id: menuBar

                width: parent.width
            }
            AppNavigator {
                anchors.top: menuBar.bottom
                anchors.bottom: parent.bottom
                width: parent.width

                HomePage {
                    account: root.holders.openAccount()
                }
            }
            BetaFeedbackFab {
                anchors.right: parent.right
                anchors.bottom: parent.bottom
                anchors.rightMargin: 12
                anchors.bottomMargin: 20
            }
        }
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// Home's right pane: one page of what is selected, or the invitation to import a first recording.
Item {
    id: root

    required property AccountHolders account
    /// Files hover over the pane.
    required property bool filesHover

    readonly property detailPage page: root.account.selection.page

    onPageChanged: fade.restart()

    Item {
        id: pages

        objectName: "detailPages"
        anchors.fill: parent

        // Each recording and each person gets a page of its own, with its own times and scroll position.
        Repeater {
            model: root.page.kind === DetailPageKind.Recording ? [root.page.key] : []

            RecordingPage {
                width: pages.width
                height: pages.height
                account: root.account
                initial: root.page.recording
                canGoBack: root.page.canGoBack
            }
        }
        Repeater {
            model: root.page.kind === DetailPageKind.Contact ? [root.page.key] : []

            ContactDetailPage {
                width: pages.width
                height: pages.height
                account: root.account
                initial: root.page.contact
                canGoBack: root.page.canGoBack
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Multitrack

            MultitrackView {
                account: root.account
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Account

            AccountDetailPage {
                account: root.account
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Appearance

            AppearancePage {
                theme: root.account.theme
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Audio

            AudioPage {
                audio: root.account.audioSettings
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.LocalStorage

            StoragePage {
                account: root.account
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Privacy

            DataPrivacyPage {
                analytics: root.account.analyticsSetting
            }
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.PlanStorage

            PlanStoragePage {}
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.Language

            LanguagePage {}
        }
        Lazy {
            anchors.fill: parent
            active: root.page.kind === DetailPageKind.ImportDropZone

            ImportDropZone {
                active: root.filesHover
                canImport: root.account.imports.available
                showImportButton: true
                onImportRequested: root.account.imports.chooseFiles()
            }
        }
    }
    // Another page fades in; changes of the shown one don't.
    SequentialAnimation {
        id: fade

        running: true

        PropertyAction {
            target: pages
            property: "opacity"
            value: Motion.reduced ? 1 : 0
        }
        PauseAnimation {
            duration: Motion.reduced ? 0 : 60
        }
        NumberAnimation {
            target: pages
            property: "opacity"
            to: 1
            duration: Motion.reduced ? 0 : 220
            easing.type: Easing.OutQuad
        }
    }
    Rectangle {
        anchors.fill: parent
        color: Qt.alpha(Theme.bg0, 0.9)
        opacity: root.filesHover && root.page.kind !== DetailPageKind.ImportDropZone ? 1 : 0
        visible: opacity > 0

        Behavior on opacity {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 140
            }
        }
        ImportDropZone {
            anchors.fill: parent
            active: true
        }
    }
}

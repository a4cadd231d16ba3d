pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit
import Orvo.MultitrackViews
import Orvo.ShellViews

/// The page that makes one recording of a track for each microphone, over the whole window.
MultitrackPage {
    id: root

    /// It was opened from the recording's editor, and leads back there.
    property bool fromPodcastEditor: false
    readonly property TrackLanes lanes: TrackLanes {
        multitrack: root.multitrack
    }

    Accessible.role: Accessible.Pane
    Accessible.name: topBar.title

    MixTools {
        id: mixTools

        multitrack: root.multitrack
    }
    MultitrackViewport {
        id: shownPart

        duration: root.multitrack.duration
        position: root.multitrack.position
        playing: root.multitrack.playing
        held: root.lanes.movesTracks
    }
    LeaveGuard {
        id: guard

        onAsked: root.leave(false)
    }
    onStayed: {
        guard.answer(false);
        (topBar.viewToggle as MultitrackViewToggle)?.refuse();
    }

    Rectangle {
        anchors.fill: parent
        color: Theme.bg0
    }
    Item {
        id: column

        width: root.width - tabs.width
        height: root.height

        EditorTopBar {
            id: topBar

            property Item viewToggle

            width: parent.width
            title: root.multitrack.hasSelected ? root.multitrack.selected.title : "Multitrack"
            center: OrvoText {
                objectName: "multitrackTitle"
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                elide: Text.ElideRight
                maximumLineCount: 1
                look: TextStyles.bodyRegularS
                text: topBar.title
            }
            canUndo: root.interactive && root.multitrack.canUndo
            canRedo: root.interactive && root.multitrack.canRedo
            statusIndicator: root.multitrack.hasSelected && !root.multitrack.draft ? syncStatus : null
            trailing: root.fromPodcastEditor ? viewSwitch : null
            onBack: root.leave(true)
            onUndo: root.multitrack.undo()
            onRedo: root.multitrack.undo(true)

            Component {
                id: syncStatus

                SyncStatusIndicator {
                    uploadingCountsAsSaving: true
                    source: PreparationSync {
                        session: root.account.session
                        multitrack: root.multitrack
                    }
                }
            }
            Component {
                id: viewSwitch

                MultitrackViewToggle {
                    id: toggle

                    audio: true
                    enabled: root.canLeave
                    onFlipped: root.leave(false)
                    Component.onCompleted: topBar.viewToggle = toggle
                }
            }
        }
        PreparationStatus {
            id: status

            x: 16
            y: topBar.height
            width: parent.width - 32
            visible: !root.publishing
            multitrack: root.multitrack
            showsWork: !mixTools.mixing
        }
        MultitrackTimeline {
            x: 16
            y: status.y + (status.visible && status.height > 0 ? status.height + 8 : 0)
            width: parent.width - 28
            height: transport.y - 8 - y
            multitrack: root.multitrack
            lanes: root.lanes
            view: shownPart
            editable: root.interactive
            canSlide: root.interactive && !root.linked
        }
        MultitrackTransport {
            id: transport

            x: 12
            y: parent.height - height - 16
            width: parent.width - 24
            account: root.account
            view: shownPart
            interactive: root.interactive
            onPlayPause: root.togglePlayback()
        }
    }
    EditorTabs {
        id: tabs

        anchors.right: parent.right
        height: parent.height
        initialTabId: "project"
        header: Item {
            OrvoButton {
                id: publish

                objectName: "publish"
                anchors.right: parent.right
                anchors.rightMargin: 16
                anchors.verticalCenter: parent.verticalCenter
                size: ButtonSize.Small
                label: root.linked ? "Update Recording" : "Create Recording"
                tooltip: publish.label
                shortcut: OrvoShortcuts.of("Ctrl+Enter")
                usable: root.interactive && !root.lanes.hasProblem
                onClicked: root.publish()

                PageKey {
                    key: Qt.Key_Return
                    modifiers: Qt.ControlModifier
                    onPressed: publish.click()
                }
                OnboardingTarget {
                    stepId: root.interactive ? "multitrack.publish" : ""
                }
            }
        }

        EditorTab {
            tabId: "project"
            icon: "settings_tools"
            label: "Mix"
            onboardingId: root.interactive ? "multitrack.tab.project" : ""
            bodyInset: 8
            headerTrailing: OrvoButton {
                objectName: "reset-preparation"
                size: ButtonSize.Small
                variant: ButtonVariant.Ghost
                label: "Reset All"
                tooltip: "Restore original gain, volume, mute and timing"
                usable: root.interactive && !root.multitrack.saving
                onClicked: root.lanes.reset()
            }

            MixPanel {
                multitrack: root.multitrack
                tools: mixTools
                lanes: root.lanes
                editable: root.interactive && !root.multitrack.saving
            }
        }
        EditorTab {
            tabId: "align"
            icon: "chart_bar"
            label: "Align"
            onboardingId: root.interactive ? "multitrack.tab.align" : ""
            stretches: true

            AlignPanel {
                lanes: root.lanes
                editable: root.interactive
                locked: root.linked
            }
        }
    }
    // While it is published, nothing may change.
    PointerShield {
        anchors.fill: parent
        visible: root.publishing
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.EditorModel
import Orvo.EditorPanels
import Orvo.EditorPlayer
import Orvo.EditorShell
import Orvo.EditorTimeline
import Orvo.EditorTranscript
import Orvo.Kit

/// The whole editor of one recording: transcript, player and timeline, and around them what the application adds.
EditorViewArea {
    id: root

    /// The tools to the right. Its root is an EditorTabs.
    property Component tabs
    /// How loud the output is; stands beside the volume.
    property Component meter
    /// Lies over the transcript's lower edge while edits are proposed.
    property Component pendingEdits
    /// At the right end of the top bar.
    property Component viewSwitch

    // See EditorTranscriptViewer.
    property Component contactBadge
    property Component importChip
    property real importHeight: 48
    property Component annotationMarker
    property Component annotationPopover

    readonly property EditorTabs rail: tabsSlot.item as EditorTabs

    QtObject {
        id: values

        readonly property bool opened: root.start?.opened ?? false
        readonly property bool settled: root.start?.settled ?? false
        property bool showChanges: false
        readonly property bool canShowChanges: Array.from(root.compositions.list).some(composition => composition.isOriginal)
        readonly property bool railCollapsed: (root.rail?.visibleTabId ?? "") === ""
    }

    region: editing
    Accessible.role: Accessible.Pane
    Accessible.name: root.document.title

    Rectangle {
        anchors.fill: parent
        color: Theme.bg0
    }
    EditorTopBar {
        id: topBar

        // Beside the strip with the search, also when the rail is collapsed.
        width: root.width - strip.width
        title: root.document.title
        compositionName: root.compositions.activeName
        canUndo: root.document.canUndo
        canRedo: root.document.canRedo
        showImport: true
        canImport: root.host.canImport
        importAudioLabel: root.strings.importAudio
        importMusicLabel: root.strings.importBackgroundMusic
        showChangesToggle: values.canShowChanges
        showingChanges: values.showChanges
        trailing: root.viewSwitch
        statusIndicator: SyncStatusIndicator {
            source: root.sync
            strings: root.strings
        }
        compositionMenu: CompositionDropdownContent {
            id: menu

            compositions: root.compositions.list
            currentId: root.compositions.activeId
            strings: root.strings
            onDismissed: UIHelpers.close(menu)
            onSelected: composition => {
                UIHelpers.close(menu);
                root.selectComposition(composition.id);
            }
            onRenameRequested: (id, name) => {
                UIHelpers.close(menu);
                newName.ask(id, name);
            }
            onDuplicated: id => {
                UIHelpers.close(menu);
                root.duplicateComposition(id);
            }
            onExported: id => {
                UIHelpers.close(menu);
                root.host.exportComposition(id);
            }
            onDeleted: id => {
                UIHelpers.close(menu);
                root.deleteComposition(id);
            }
        }
        onBack: root.leave()
        onUndo: root.commands.run(EditorCommand.Undo)
        onRedo: root.commands.run(EditorCommand.Redo)
        onImportAudio: root.host.importAudio()
        onImportMusic: root.host.importBackgroundMusic()
        onChangesToggled: values.showChanges = !values.showChanges
    }
    FocusScope {
        id: editing

        y: topBar.height
        width: column.width
        height: root.height - y - 16

        Item {
            id: column

            width: root.width - tabsSlot.width
            height: parent.height
        }
        Item {
            id: text

            x: 16
            width: column.width - x
            height: transport.y

            OrvoText {
                objectName: "loadingHint"
                anchors.centerIn: parent
                visible: text !== ""
                color: Theme.textSecondary
                text: root.document.loadingHint
            }
            Lazy {
                y: 8
                width: parent.width
                height: parent.height - y
                active: values.opened

                EditorTranscriptViewer {
                    id: viewer

                    objectName: "viewer"
                    delegate: root.transcript
                    scrollSync: root.scrollSync
                    editorReady: root.start?.written ?? false
                    showChanges: values.showChanges
                    copyLabel: root.document.title
                    strings: root.strings
                    menuStrings: root.menuStrings
                    textScaleFactor: root.host.textSize / 16
                    bottomPadding: pending.item !== null && pending.height > 0 ? pending.height + 24 : 0
                    contactBadge: root.contactBadge
                    importChip: root.importChip
                    importHeight: root.importHeight
                    annotationMarker: root.annotationMarker
                    annotationPopover: root.annotationPopover
                    volumePanel: SelectionVolumeAdjustPanel {
                        targets: root.levels
                        document: root.document
                        strings: root.menuStrings
                    }
                    onSpeakerTapped: (segment, beside) => root.changeSpeaker(segment, beside)
                    onSpeakerUnlinked: segment => root.unlinkSpeaker(segment.speakerId)
                    Component.onCompleted: root.viewer = viewer

                    OnboardingTarget {
                        stepId: "editor.transcript"
                    }
                }
            }
            Rectangle {
                y: parent.height - height
                width: parent.width
                height: 40
                gradient: Gradient {
                    GradientStop {
                        position: 0
                        color: Qt.alpha(Theme.bg0, 0)
                    }
                    GradientStop {
                        position: 0.9
                        color: Qt.alpha(Theme.bg0, 0.33)
                    }
                    GradientStop {
                        position: 1
                        color: Theme.bg0
                    }
                }
            }
            Lazy {
                id: pending

                anchors.horizontalCenter: parent.horizontalCenter
                y: parent.height - height - 24
                width: implicitWidth
                height: implicitHeight
                active: values.settled && root.pendingEdits !== null
                view: root.pendingEdits
            }
            TimelineHandle {
                y: parent.height - height
                width: parent.width
                visible: values.opened
                collapse: collapse
            }
        }
        Item {
            id: transport

            x: 12
            y: timeline.y - 2 - height
            width: column.width - x
            height: 28

            OrvoText {
                objectName: "noEngine"
                anchors.centerIn: parent
                visible: values.opened && !root.document.loading && !root.hasEngine
                text: root.strings.editorNotInitialised
            }
            Lazy {
                anchors.fill: parent
                active: values.settled && root.hasEngine

                OrvoAudioPlayer {
                    objectName: "player"
                    player: root.player
                    topicsOnboardingId: "editor.topics"
                    leading: [
                        TransportVolumeButton {
                            objectName: "monitorVolume"
                            anchors.verticalCenter: parent?.verticalCenter
                            level: root.host.outputLevel
                            title: root.strings.monitorVolume
                            muteLabel: root.strings.mute
                            unmuteLabel: root.strings.unmute
                            onPreviewed: percent => root.host.previewOutputLevel(percent)
                            onCommitted: percent => root.host.commitOutputLevel(percent)
                            onOpened: root.host.refreshOutputs()
                        },
                        Lazy {
                            anchors.verticalCenter: parent?.verticalCenter
                            width: implicitWidth
                            height: implicitHeight
                            visible: column.width >= 800  // It makes way for what one clicks on.
                            active: root.meter !== null
                            view: root.meter
                        }
                    ]
                    trailing: ZoomSliderControl {
                        anchors.verticalCenter: parent?.verticalCenter
                        visible: opacity > 0
                        opacity: collapse.progress
                        percent: zoom.percent
                        canZoomIn: zoom.canZoomIn
                        canZoomOut: zoom.canZoomOut
                        zoomInTooltip: root.strings.zoomIn
                        zoomOutTooltip: root.strings.zoomOut
                        onChanged: percent => zoom.setPercent(percent)
                        onZoomIn: zoom.zoomIn()
                        onZoomOut: zoom.zoomOut()
                    }
                }
            }
        }
        Lazy {
            id: timeline

            x: 4
            y: parent.height - height
            width: column.width - x
            height: Math.max(implicitHeight, 16)
            active: values.settled

            VideoTimeline {
                id: lanes

                objectName: "timeline"
                timeline: root.timeline
                scrollSync: root.scrollSync
                strings: root.strings
                pixelsPerSecond: zoom.pixelsPerSecond
                progress: collapse.progress
                onZoomIn: zoom.zoomIn()
                onZoomOut: zoom.zoomOut()
                Component.onCompleted: root.lanes = lanes
            }
        }
    }
    EditorZoom {
        id: zoom

        viewWidth: timeline.width
        durationSeconds: values.settled ? root.durationSeconds : 0
    }
    TimelineCollapse {
        id: collapse

        expanded: root.host.timelineExpanded
        onUserExpanded: expanded => root.host.setTimelineExpanded(expanded)
    }

    // To the right

    Lazy {
        id: tabsSlot

        anchors.right: parent.right
        width: implicitWidth
        height: parent.height
        active: values.opened && root.tabs !== null
        view: root.tabs
        inputs: ({
                ready: values.settled
            })
    }
    EditorSearchStrip {
        id: strip

        anchors.right: parent.right
        width: 393
        railCollapsed: values.railCollapsed
        search: root.search
        host: root.host
        onShortcutsRequested: root.commands.run(EditorCommand.ShowShortcuts)
        onBackgroundTapped: root.commands.run(EditorCommand.ClearSelection)
    }

    // Above everything

    NameQuestion {
        id: newName

        strings: root.strings
        onAnswered: (id, name) => root.renameComposition(id, name)
    }

    PointerShield {
        visible: busy.blocksInput
        // Who presses there means other words, or none: the next key isn't for those of before.
        onPressed: root.commands.run(EditorCommand.ClearSelection)

        BusyToast {
            id: busy

            notices: root.notices
        }
    }
    AdaptiveModal {
        id: shortcuts

        width: 420

        KeyboardShortcutsModal {
            strings: root.shortcutsStrings
            menuStrings: root.menuStrings
            editorStrings: root.strings
        }
    }
    Connections {
        target: root.commands

        function onSearchRequested() {
            strip.openSearch();
        }
        function onShortcutsRequested() {
            if (!shortcuts.shown)
                shortcuts.show();
        }
    }
}

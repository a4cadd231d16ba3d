pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.AppState
import Orvo.EditorPlayer
import Orvo.HomeViews
import Orvo.Kit

/// The settings page "Audio": where this computer plays, and how loud. Follows the devices while it is shown.
SettingsPage {
    id: root

    required property AudioSettingsCubit audio

    QtObject {
        id: values

        readonly property bool isMissing: !root.audio.followSystem && root.audio.preferredDevice !== "" && !root.audio.preferredDeviceAvailable
        readonly property bool hasDevices: root.audio.devices.length > 0
        readonly property list<string> placeholders: ["No output devices found", "Select a device"]
        readonly property var choices: {
            const choices = Array.from(root.audio.devices).map(name => ({
                        value: name,
                        label: name === root.audio.systemDefault ? name + " (system default)" : name
                    }));
            if (values.isMissing)
                choices.push({
                    value: root.audio.preferredDevice,
                    label: AppLocalizations.audioDeviceDisconnectedLabel(root.audio.preferredDevice)
                });
            return choices;
        }
    }

    name: "Audio"
    Component.onCompleted: root.audio.startWatching()
    Component.onDestruction: root.audio.stopWatching()

    OrvoText {
        width: parent.width
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "Choose where Tambrel Studio plays audio and how loud it plays on each output. These settings stay on this computer and are not shared with your other devices."
    }
    SettingsSection {
        icon: "devices"
        title: "Output device"

        SettingRow {
            title: "Follow system output"
            titleLook: TextStyles.bodySemiBoldM
            description: "Play through whatever your computer is currently using. Change your output in your system sound settings and playback moves with it straight away, with no need to restart the app."

            OrvoSwitch {
                objectName: "followSystem"
                activeColor: Theme.brandPrimary
                value: root.audio.followSystem
                Accessible.name: "Follow system output"
                onChanged: follow => root.audio.chooseFollowSystem(follow)
            }
        }
        SettingsDivider {}
        SettingRow {
            title: "Output"
            titleLook: TextStyles.bodySemiBoldM
            description: root.audio.followSystem ? "Turn off Follow system output to send playback to one specific device instead." : "Playback stays on this device even when your computer switches its own output somewhere else."

            OrvoDropdown {
                objectName: "outputDevice"
                width: Math.max(233, Math.min(340, widest.implicitWidth))
                usable: !root.audio.followSystem && values.hasDevices
                accessibleName: "Output"
                items: values.choices
                value: root.audio.followSystem || root.audio.preferredDevice === "" ? root.audio.outputDevice : root.audio.preferredDevice
                placeholder: values.placeholders[values.hasDevices ? 1 : 0]
                onChanged: device => root.audio.chooseDevice(device)

                OrvoDropdownTrigger {
                    id: widest

                    visible: false
                    labels: values.choices.map(choice => choice.label).concat(values.placeholders)
                }
            }
        }
        SettingsNote {
            objectName: "deviceMissing"
            visible: values.isMissing
            text: AppLocalizations.audioPinnedDeviceMissing(root.audio.preferredDevice)
        }
        SettingsNote {
            objectName: "noOutput"
            visible: root.audio.status === AudioSettingsStatus.Unavailable
            text: "No audio output is available. Connect speakers or headphones, or check your system sound settings."
        }
    }
    SettingsSection {
        icon: "volume_full"
        title: "Output level"

        OrvoText {
            objectName: "playingThrough"
            width: parent.width
            wrapMode: Text.Wrap
            look: root.audio.outputDevice ? TextStyles.bodyRegularM : TextStyles.bodyRegularS
            color: root.audio.outputDevice ? Theme.textPrimary : Theme.textSecondary
            text: root.audio.outputDevice ? AppLocalizations.audioPlayingThrough(root.audio.outputDevice) : "Connect an output device to set its level."
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Each output remembers its own level, so your headphones and your speakers can sit at different volumes. This only changes how loud Tambrel Studio plays; it does not touch your computer’s volume."
        }
        TransportVolumeSlider {
            objectName: "outputLevel"
            width: Math.min(parent.width, 340)
            enabled: root.audio.outputDevice !== ""
            level: root.audio.levelPercent
            onPreviewed: percent => root.audio.previewLevel(percent)
            onCommitted: percent => root.audio.commitLevel(percent)
        }
    }
}

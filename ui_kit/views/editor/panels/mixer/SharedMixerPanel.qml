pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPanels
import Orvo.EditorPlayer
import Orvo.Kit

/// A fader with a level meter for each speaker.
Column {
    id: root

    required property MixerSpeakers speakers
    property SpeakerLevels levels: null
    /// The gains are still being read.
    property bool isLoading: false
    /// Tells what the mix as a whole is turned by.
    property string masterText

    /// While a fader moves.
    signal gainPreviewed(speakerId: string, gainDb: real)
    /// Keep it.
    signal gainCommitted(speakerId: string, gainDb: real)

    spacing: 16

    PanelNotice {
        width: root.width
        visible: root.isLoading || faders.count === 0
        isLoading: root.isLoading
    }
    Repeater {
        id: faders

        model: root.speakers

        GainSlider {
            id: fader

            required property mixerSpeakerData row

            objectName: "fader" + fader.row.id
            width: root.width
            visible: !root.isLoading
            label: fader.row.name + " level"
            gainDb: fader.row.gainDb
            level: meter.value
            header: SpeakerLine {
                width: fader.width
                name: fader.row.name
                speakerColor: fader.row.color
                isUnlinked: fader.row.isUnlinked
            }
            // A speaker may go while their fader is in the hand.
            onChanged: value => {
                if (root.speakers.has(fader.row.id))
                    root.gainPreviewed(fader.row.id, value);
            }
            onChangeEnd: value => {
                if (root.speakers.has(fader.row.id))
                    root.gainCommitted(fader.row.id, value);
            }

            SpeakerLevel {
                id: meter

                source: root.levels
                speakerId: fader.row.id
            }
        }
    }
    OrvoText {
        objectName: "masterText"
        width: root.width
        visible: !root.isLoading && text !== ""
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.masterText
    }
}

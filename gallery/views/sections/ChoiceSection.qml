import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    readonly property var tracks: [
        {
            value: 1,
            label: "Anna",
            dotColor: "#B571D6",
            trailingText: "12:04"
        },
        {
            value: 2,
            label: "A guest with a very long name that does not fit",
            dotColor: "#59B982"
        },
        {
            value: 3,
            label: "Room"
        }
    ]
    property int track: 1
    property int level: 1

    title: "Choices"

    GalleryRow {
        caption: "Select box"

        OrvoDropdown {
            value: root.track
            items: root.tracks
            onChanged: value => root.track = value
        }
        OrvoDropdown {
            value: 2
            items: root.tracks
        }
        OrvoDropdown {
            items: root.tracks
            placeholder: "Select a track"
        }
        OrvoDropdown {
            usable: false
            items: []
            placeholder: "No output devices found"
        }
    }
    GalleryRow {
        caption: "Its menu"

        OrvoDropdownMenuPanel {
            width: 233
            height: implicitHeight
            value: 2
            items: root.tracks
        }
        OrvoDropdownTrigger {
            label: "45°"
            labels: ["45°", "180°"]
        }
        OrvoDropdownTrigger {
            label: "180°"
            labels: ["45°", "180°"]
            open: true
        }
    }
    GalleryRow {
        caption: "Segments"

        OrvoSegmentedControl {
            label: "Level"
            width: 300
            value: root.level
            options: [
                {
                    value: 0,
                    label: "Off"
                },
                {
                    value: 1,
                    label: "Light"
                },
                {
                    value: 2,
                    label: "Strong"
                }
            ]
            onChanged: value => root.level = value
        }
        OrvoSegmentedControl {
            label: "Kind"
            value: "audio"
            options: [
                {
                    value: "audio",
                    label: "Audio"
                },
                {
                    value: "transcript",
                    label: "Transcript",
                    enabled: false
                }
            ]
        }
        OrvoSegmentedControl {
            label: "Side"
            value: "none of them"
            options: [
                {
                    value: 0,
                    label: "Left"
                },
                {
                    value: 1,
                    label: "Right"
                }
            ]
        }
    }
}

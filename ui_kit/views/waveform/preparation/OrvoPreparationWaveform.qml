import QtQuick
import Orvo.Kit

/// One track's lane on the timeline of a preparation. A click moves the playhead or, on the volume line, adds a
/// point; a drag moves a point, the line, the track or the playhead; a double click adds or removes a point.
PreparationWaveformArea {
    id: root

    Accessible.role: Accessible.Graphic
    Accessible.name: "Waveform and volume points. Click the volume line to add a point at its level, or double-click anywhere to add one there; press and drag the line to place a point and set its level at once. Hold Option (Alt) and drag the line between two points up or down to move that stretch. Double-click a point to remove it. Right-click a point for fade shape or removal." + (root.canSlide ? " Drag the waveform to move the track." : "")

    ValueBubble {
        objectName: "readout"
        visible: root.readout !== ""
        x: Math.max(0, Math.min(root.width - width, root.readoutPlace.x - width / 2))
        y: Math.max(0, root.readoutPlace.y - 38)
        color: Theme.bg2
        text: root.readout
    }
}

import QtQuick
import Orvo.Kit

/// A moving waveform as a backdrop. Where shaders aren't drawn, its base colour alone.
Rectangle {
    id: root

    required property real intensity

    color: Theme.dark ? "black" : "white"

    ShaderEffect {
        readonly property real panelWidth: width
        readonly property real panelHeight: height
        property real time
        readonly property real intensity: root.intensity
        readonly property real light: Theme.dark ? 0 : 1

        anchors.fill: parent
        fragmentShader: "qrc:/app/shell/shaders/login_hero.frag.qsb"

        NumberAnimation on time {
            from: 0
            to: 120
            duration: 120000
            loops: Animation.Infinite
            paused: running && Motion.reduced
            running: root.visible
        }
    }
}

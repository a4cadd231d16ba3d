pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A choice of light or dark, with a picture of the window as it would look.
PressArea {
    id: root

    required property string label
    required property int mode
    required property bool isSelected

    implicitWidth: 180
    implicitHeight: width + 8 + name.height
    Accessible.role: Accessible.RadioButton
    Accessible.name: root.label
    Accessible.checkable: true
    Accessible.checked: root.isSelected
    Accessible.onPressAction: root.click()

    Part {
        dark: root.mode === AppearanceMode.Dark
    }
    Part {
        visible: root.mode === AppearanceMode.Auto
        isRight: true
        dark: true
    }
    Rectangle {
        id: frame

        width: parent.width
        height: width
        radius: 12
        color: "transparent"
        border.width: root.isSelected ? 3 : 1
        border.color: root.isSelected ? Theme.brandPrimary : Theme.borderDefault
    }
    OrvoText {
        id: name

        anchors.top: frame.bottom
        anchors.topMargin: 8
        width: parent.width
        horizontalAlignment: Text.AlignHCenter
        color: root.isSelected ? Theme.textPrimary : Theme.textTertiary
        text: root.label
    }

    // Two of them only where they differ: the page may show between them.
    component Part: Item {
        id: part

        required property bool dark
        property bool isRight: false
        readonly property real side: frame.width - 6

        x: part.isRight ? 3 + width : 3
        y: 3
        width: root.mode === AppearanceMode.Auto ? part.side / 2 : part.side
        height: part.side
        clip: true

        ThemePreview {
            x: part.isRight ? -part.width : 0
            width: part.side
            height: part.side
            dark: part.dark
        }
    }
}

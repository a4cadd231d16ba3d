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

    Half {
        dark: root.mode === AppearanceMode.Dark
    }
    Half {
        isRight: true
        dark: root.mode !== AppearanceMode.Light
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

    // The picture is made of two, for the choice that is sometimes the one and sometimes the other.
    component Half: Item {
        id: half

        required property bool dark
        property bool isRight: false

        x: half.isRight ? 3 + width : 3
        y: 3
        width: (frame.width - 6) / 2
        height: frame.height - 6
        clip: true

        ThemePreview {
            x: half.isRight ? -half.width : 0
            width: 2 * half.width
            height: half.height
            dark: half.dark
        }
    }
}

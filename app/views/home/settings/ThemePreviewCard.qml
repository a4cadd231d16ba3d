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

    ThemePreview {
        id: picture

        anchors.fill: frame
        anchors.margins: 3
        dark: root.mode === AppearanceMode.Dark
    }
    // Half of the day each: the dark half lies over the light one.
    Item {
        x: picture.x + picture.width / 2
        y: picture.y
        width: picture.width / 2
        height: picture.height
        visible: root.mode === AppearanceMode.Auto
        clip: true

        ThemePreview {
            x: -parent.width
            width: picture.width
            height: picture.height
            dark: true
        }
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
}

import QtQuick
import Orvo.Kit

/// A button to which Tab leads, on the pages before Home: they have few keys of their own.
OrvoButton {
    activeFocusOnTab: true

    FocusFrame {}
}

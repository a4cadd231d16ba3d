import QtQuick
import Orvo.Kit
import Orvo.Toolbar

/// The program's menus at the top of the window.
UniversalToolbarBar {
    dividerColor: Theme.dark ? Theme.bg4 : "#E2E2E5"
}

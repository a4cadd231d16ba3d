import QtQuick
import Orvo.ShellViews
import Orvo.Toolbar

/// The program's menus at the top of the window.
UniversalToolbarBar {
    dividerColor: ShellDivider.shellDividerColor
}

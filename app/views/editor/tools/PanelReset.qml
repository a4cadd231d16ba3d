import QtQuick

/// Between the "Reset" button in a tool's header and its panel.
QtObject {
    /// The panel says whether there is something to reset.
    property bool canReset: false

    signal requested
}

import QtQml

/// One button of a PipelineStatusCard.
QtObject {
    id: root

    required property string label
    property bool isDestructive: false

    signal clicked
}

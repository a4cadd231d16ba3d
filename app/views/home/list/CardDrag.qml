import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A card on its way to a folder. It lifts off when it is held or pulled, and follows the pointer; whoever takes
/// the key "recording" gets this.
Item {
    id: root

    required property AccountHolders account
    /// The recording that is on its way. Empty while there is none.
    readonly property string recordingId: root.visible ? values.row.id : ""

    /// The button went down on a card: `grip` is the place in the card, `at` the place in the window.
    function press(row: recording, grip: point, at: point) {
        values.row = row;
        values.count = root.account.recordings.targetsOf(row.id).length;
        root.Drag.hotSpot = grip;
        root.move(at);
        hold.restart();
    }
    /// The press is over, or has become a pull.
    function release() {
        hold.stop();
        values.isHeld = false;
    }
    function lift() {
        root.Drag.active = true;
    }
    function drop() {
        root.Drag.drop();
    }
    function move(at: point) {
        const here = root.parent.mapFromItem(null, at.x, at.y);
        root.x = here.x - root.Drag.hotSpot.x;
        root.y = here.y - root.Drag.hotSpot.y;
    }
    function cancel() {
        root.release();
        root.Drag.cancel();
    }

    objectName: "draggedCard"
    z: 10
    width: 300
    height: card.height
    visible: root.Drag.active || values.isHeld
    enabled: false
    opacity: values.isOverFolder ? 0.3 : 0.75
    Drag.keys: ["recording"]

    QtObject {
        id: values

        property recording row
        /// A card brings the selection along to which it belongs.
        property int count: 1
        property bool isHeld: false
        readonly property bool isOverFolder: root.Drag.target !== null
    }
    Timer {
        id: hold

        interval: 180
        onTriggered: values.isHeld = true
    }
    // Only its tint stays over a folder that would take it, so that the folder's name can be read.
    Rectangle {
        anchors.fill: card
        visible: values.isOverFolder
        radius: 12
        color: card.fill
    }
    BoxShadow {
        anchors.fill: card
        visible: !values.isOverFolder
        radius: 12
        blur: 16
        offsetY: 6
        color: "#40000000"
    }
    BaseCard {
        id: card

        width: parent.width
        visible: !values.isOverFolder
        title: values.count > 1 ? values.count + " recordings" : values.row.title
        titleMaxLines: 3
        isHighlighted: true
        subtitle: PodcastMetadata {
            width: parent ? parent.width : 0
            folders: root.account.folders
            recording: values.row
        }
    }
}

import QtQuick
import Orvo.AppModels
import Orvo.Kit

/// A card on its way to a folder. It follows the pointer; whoever takes the key "recording" gets this.
Item {
    id: root

    property recording row
    /// How many recordings are on their way: a card brings the selection along to which it belongs.
    property int count: 1

    function start(row: recording, count: int, at: point) {
        root.row = row;
        root.count = count;
        root.move(at);
        root.Drag.active = true;
    }
    function move(at: point) {
        const here = root.parent.mapFromItem(null, at.x, at.y);
        root.x = here.x - 24;
        root.y = here.y - 24;
    }
    function end(dropped: bool) {
        if (dropped)
            root.Drag.drop();
        else
            root.Drag.cancel();
    }

    z: 10
    width: 300
    height: card.height
    visible: root.Drag.active
    opacity: 0.75
    Drag.keys: ["recording"]
    Drag.hotSpot: Qt.point(24, 24)

    BoxShadow {
        anchors.fill: card
        radius: 12
        blur: 16
        offsetY: 6
        color: "#40000000"
    }
    BaseCard {
        id: card

        width: parent.width
        title: root.count > 1 ? root.count + " recordings" : root.row.title
        titleMaxLines: 3
        isHighlighted: true
    }
}

pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppDetails
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews

/// The people of a recording, or the hint where they are named.
Column {
    id: root

    required property AccountHolders account
    required property string recordingId
    required property DetailsPeople people

    readonly property bool isEmpty: cards.count === 0

    signal editRequested

    spacing: 24

    OrvoText {
        x: 12
        look: TextStyles.headerL
        text: "Host & Guests"
        Accessible.role: Accessible.Heading
    }
    Column {
        width: parent.width
        visible: !root.isEmpty
        spacing: 8

        Repeater {
            id: cards

            model: root.people.rows

            AttendeeContactCard {
                id: card

                required property detailsPerson row
                required property int index

                objectName: "attendee " + card.row.contact.fullName
                width: root.width
                account: root.account
                recordingId: root.recordingId
                person: card.row.contact
                isHost: card.row.isHost
                isDeleted: card.row.isDeleted
                onboardingStepId: card.index === 0 ? "podcast.hostGuest" : ""
            }
        }
    }
    Column {
        x: 12
        visible: root.isEmpty
        spacing: 16

        OrvoText {
            objectName: "nobody"
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "No hosts or guests have been assigned yet.\nEdit the recording to add them."
        }
        OrvoButton {
            objectName: "editPeople"
            label: "Edit"
            onClicked: root.editRequested()
        }
    }
}

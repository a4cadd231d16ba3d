pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.MultitrackViews

/// The tracks that a recording was made of. Nothing for a recording without.
Lazy {
    id: root

    required property AccountHolders account
    required property string recordingId
    /// Also when the tracks aren't on this computer.
    required property bool offersDownload
    readonly property multitrackPreparation preparation: root.account.multitrack.preparationOf(root.account.multitrack.preparations, root.recordingId)

    /// A track is about to be heard.
    signal aboutToPlay
    /// Open its page once the recording is at rest.
    signal opened(preparation: multitrackPreparation)

    active: root.preparation.id !== ""

    MultitrackRestoreBar {
        objectName: "linkedMultitrack"
        forRecording: true
        offersDownload: root.offersDownload
        files: PreparationDownload {
            session: root.account.session
            multitrack: root.account.multitrack
            preparation: root.preparation
        }

        MultitrackTracks {
            account: root.account
            preparation: root.preparation
            trailing: OrvoButton {
                objectName: "openAudioView"
                size: ButtonSize.Small
                variant: ButtonVariant.Secondary
                icon: "media_library"
                label: "Open Audio View"
                onClicked: root.opened(root.preparation)
            }
            onAboutToPlay: root.aboutToPlay()
            Component.onCompleted: MultitrackActions.select(root.account.multitrack, root.preparation)
        }
    }
}

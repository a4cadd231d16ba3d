import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Preparation waveform"

    component Lane: OrvoPreparationWaveform {
        width: 930
        color: "#3BA4D7"
        duration: 120
        end: 130
    }

    SampleTrack {
        id: track
    }
    OrvoText {
        text: "With volume points, to be slid"
    }
    Lane {
        objectName: "lane"
        peaks: track.peaks
        activity: track.peaks
        points: track.points
        canSlide: true
        onChanged: points => track.points = points
        onSlide: seconds => offset += seconds
    }
    OrvoText {
        text: "Without points, muted, later on the timeline"
    }
    Lane {
        objectName: "flat"
        color: "#DD72BE"
        peaks: track.peaks
        activity: track.peaks
        muted: true
        offset: 20
        end: 150
    }
    OrvoText {
        text: "A part that could not be computed, and one that is still on its way"
    }
    Lane {
        color: "#59B982"
        waveform: track.waveform
        activity: track.peaks
    }
}

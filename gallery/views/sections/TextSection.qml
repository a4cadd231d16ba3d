import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Text"

    component Sample: GalleryRow {
        id: sample

        required property textStyle look

        OrvoText {
            look: sample.look
            text: "Every word that you hear, 0123456789"
        }
    }

    Sample {
        caption: "headerXL"
        look: TextStyles.headerXL
    }
    Sample {
        caption: "headerL"
        look: TextStyles.headerL
    }
    Sample {
        caption: "headerM"
        look: TextStyles.headerM
    }
    Sample {
        caption: "headerS"
        look: TextStyles.headerS
    }
    Sample {
        caption: "bodyRegularM"
        look: TextStyles.bodyRegularM
    }
    Sample {
        caption: "bodyRegularS"
        look: TextStyles.bodyRegularS
    }
    Sample {
        caption: "bodyRegularXS"
        look: TextStyles.bodyRegularXS
    }
    Sample {
        caption: "bodyMediumM"
        look: TextStyles.bodyMediumM
    }
    Sample {
        caption: "bodyMediumS"
        look: TextStyles.bodyMediumS
    }
    Sample {
        caption: "bodyMediumXS"
        look: TextStyles.bodyMediumXS
    }
    Sample {
        caption: "bodySemiBoldM"
        look: TextStyles.bodySemiBoldM
    }
    Sample {
        caption: "bodySemiBoldS"
        look: TextStyles.bodySemiBoldS
    }
    Sample {
        caption: "bodySemiBoldXS"
        look: TextStyles.bodySemiBoldXS
    }
    Sample {
        caption: "transcriptL"
        look: TextStyles.transcriptL
    }
    Sample {
        caption: "transcriptM"
        look: TextStyles.transcriptM
    }
}

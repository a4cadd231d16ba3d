import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// A newer version exists, and this one still works.
ShellDialog {
    id: root

    required property string currentVersion
    /// Empty when the site named none.
    required property string latestVersion

    title: "Update available"
    text: "A new version of the app is available. Update now to get the latest features, performance improvements, and fixes."
    closable: true

    OrvoButton {
        objectName: "update-learn-more"
        size: ButtonSize.Small
        variant: ButtonVariant.Ghost
        label: "Learn more"
        onClicked: {
            if (root.latestVersion !== "")
                ExternalLinks.openChangelogBetween(root.currentVersion, root.latestVersion);
            else
                ExternalLinks.openChangelog();
        }
    }
    OrvoButton {
        objectName: "updateLater"
        size: ButtonSize.Small
        variant: ButtonVariant.Outlined
        label: "Later"
        onClicked: UIHelpers.close(root)
    }
    OrvoButton {
        objectName: "downloadUpdate"
        size: ButtonSize.Small
        label: "Download Update"
        onClicked: {
            ExternalLinks.openDownloadPage();
            UIHelpers.close(root);
        }
    }
}

import Orvo.Kit
import Orvo.ShellViews

/// What's new, with the links to the pages that say more.
WhatsNewModal {
    id: root

    /// Empty: the user ran no version before.
    property string since
    required property string version
    /// The page of the only release that is shown.
    property string releaseUrl

    onLearnMore: item => ExternalLinks.openForeign(item.learnMoreUrl)
    onSeeAllChanges: {
        if (root.since !== "")
            ExternalLinks.openChangelogBetween(root.since, root.version);
        else if (root.releaseUrl !== "")
            ExternalLinks.openForeign(root.releaseUrl);
        else
            ExternalLinks.openChangelog();
    }
}

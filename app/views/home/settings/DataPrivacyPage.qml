import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// The settings page "Privacy & Support": the terms, the consent to usage analytics, and how to ask for help.
SettingsPage {
    id: root

    required property AnalyticsSettingCubit analytics

    name: "Privacy & Support"

    Column {
        width: parent.width
        spacing: 8

        OrvoText {
            look: TextStyles.transcriptL
            text: "Privacy policy"
            Accessible.role: Accessible.Heading
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "We value your privacy and are committed to protecting your personal information. This section explains how we collect, use, store, and safeguard your data when you use our services. It also outlines your rights and the terms that govern your use of our platform.\n\nPlease review our Terms and Conditions and Privacy Policy to understand how your data is handled and what you can expect when interacting with us."
        }
    }
    Column {
        width: parent.width
        spacing: 4

        LinkCard {
            objectName: "terms"
            title: "Terms of service"
            onClicked: ExternalLinks.openTerms()
        }
        LinkCard {
            objectName: "privacyPolicy"
            title: "Privacy policy"
            onClicked: ExternalLinks.openPrivacy()
        }
    }
    SettingsDivider {}
    Column {
        width: parent.width
        spacing: 8

        OrvoText {
            look: TextStyles.transcriptL
            text: "Usage analytics"
            Accessible.role: Accessible.Heading
        }
        SettingRow {
            description: "Share anonymous usage data, such as which features you use and when an export fails, to help us improve Tambrel Studio. Your recordings and transcripts are never included."

            OrvoSwitch {
                objectName: "analytics"
                activeColor: Theme.brandPrimary
                value: root.analytics.enabled
                Accessible.name: "Usage analytics"
                onChanged: enabled => root.analytics.choose(enabled)
            }
        }
    }
    SettingsDivider {}
    Column {
        width: parent.width
        spacing: 8

        OrvoText {
            look: TextStyles.transcriptL
            text: "Contact us"
            Accessible.role: Accessible.Heading
        }
        SettingRow {
            description: "If you have any questions, we are here to help. Feel free to contact us about anything, and our support team will respond as soon as possible."

            OrvoButton {
                objectName: "contactUs"
                label: "Contact Us"
                onClicked: ExternalLinks.openContact()
            }
        }
    }

    component LinkCard: BaseCard {
        id: card

        x: -12
        width: parent ? parent.width + 24 : 0
        titleStyle: TextStyles.bodyRegularM
        Accessible.role: Accessible.Link
        trailing: OrvoIcon {
            name: "chevron_right"
            size: OrvoIconSize.Small
            color: Theme.iconSecondary
            opacity: card.underPointer ? 1 : 0

            Behavior on opacity {
                enabled: !Motion.reduced

                NumberAnimation {
                    duration: 150
                    easing.type: Easing.InOutQuad
                }
            }
        }
    }
}

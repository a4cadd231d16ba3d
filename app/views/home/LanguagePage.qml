/// The settings page "Language".
ComingSoonPlaceholder {}

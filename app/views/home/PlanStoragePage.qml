/// The settings page "Plan & billing".
ComingSoonPlaceholder {}

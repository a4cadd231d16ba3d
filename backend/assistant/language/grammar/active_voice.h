#pragma once

#include <QString>

/// A request with what is done in front: "the first sentence should be removed" as "remove the first
/// sentence". What isn't said so stays as it is, and so do questions and negations.
QString inActiveVoice(const QString& request);

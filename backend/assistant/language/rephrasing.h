#pragma once

#include <QString>

/// A request in plainer words that mean the same: "the music box story" as "the story about “music box”".
/// `spoken`: all that is said in the recording, as far as that is known.
QString plainly(QString request, const QString& spoken);

#pragma once

#include <QString>

/// The request without the sounds that only fill the time while somebody speaks, and without what they say
/// again behind one: "delete the uh the first sentence". A sound that is named stays: "delete every uh he
/// says".
QString withoutHesitations(const QString& request);

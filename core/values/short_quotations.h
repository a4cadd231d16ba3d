#pragma once

#include <QString>

/// What an edit did, as people read it: of words that it quotes the first ones are enough to know what is
/// meant, and the end of a sentence isn't the end of its word.
QString withShortQuotations(QString text);

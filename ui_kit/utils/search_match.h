#pragma once

#include <QStringList>

/// Cuts a label where the query occurs in it, as all searches do: plain text, match, plain text, match, ...
/// Plain pieces may be empty.
QStringList highlightSearchMatch(const QString& label, const QString& query);

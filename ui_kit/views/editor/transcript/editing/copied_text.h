#pragma once

#include <QString>

/// What is left to speak of a text from the clipboard: without the lines that name speakers, on one line.
QString textToSpeak(const QString& clipboard);

/// A text in quotes for a notice, cut between two words when it is long. Empty for a text without content.
QString quoteForNotice(const QString& text);

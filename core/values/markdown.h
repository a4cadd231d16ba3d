#pragma once

#include <QString>

/// A text that may hold anything, for a place that renders Markdown: it stays as it is and marks nothing.
QString escapedForMarkdown(const QString& text);

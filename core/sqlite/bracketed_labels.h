#pragma once

struct sqlite3;

/// Gives a connection the SQL function `bracketed_labels(text)`: a JSON list of what stands in square
/// brackets in the text, each once. A label has no blanks and at most 100 bytes.
void addBracketedLabels(sqlite3* database);

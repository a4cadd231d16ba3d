#pragma once

struct sqlite3;

/// Gives a connection these SQL functions:
///
///   bracketed_labels(text)  a JSON list of what stands in square brackets in the text, each once. A label
///   has
///                           no blanks and at most 100 bytes.
///   search_text(text)       the text as searches compare it, as the function of C++ gives it.
void addTextFunctions(sqlite3* database);

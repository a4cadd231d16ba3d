#pragma once

#include <QString>

/// What the assistant service, the application and the engine compare before they talk: 64 hexadecimal
/// digits. Another form of any message between them needs another one.
QString assistantSchemaHash();

/// SHA-256 of the text in UTF-8, as lower-case hexadecimal digits: the "arguments_hash" of a command.
QString assistantHashOf(const QString& text);

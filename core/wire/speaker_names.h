#pragma once

#include <QStringList>

/// Who is meant by a name, as places in the list of what the speakers are called: those who are called just
/// that, else those with a word that begins so ("Ann" is Ann Lee, but not Joanna), else those whose whole
/// name is a part of it. "Speaker 2" is always a whole name, and a blank one is nobody's.
QList<qsizetype> speakersMeantBy(const QString& name, const QStringList& names);

#pragma once

#include "backend/assistant/language/requests/known_requests.h"

// What may be a name, and whom a name means. Whoever gives a name to somebody or something asks here.

/// How a request speaks of a name
enum class Naming {
  Quoted,   ///< Whatever stands in quotation marks is one.
  Ordered,  ///< "Rename him to ..."
  Called,   ///< "He is called ...", but also "his name is hard to spell"
  Changed,  ///< "Change Speaker 3 to ...": it may be about his sound, too.
  Told      ///< "Speaker 3 is ...": mostly what he is, and not what he's called
};
enum class Likelihood { No, Perhaps, Yes };

/// "Speaker 3 is Dave" names him, "Speaker 3 is missing" doesn't, and "Speaker 3 is Deaf" may.
Likelihood likelihoodOfName(const QString& text, Naming naming);
/// "Night Cut", but not "Mute Bob": it is written as a name, whatever else its words mean.
bool isWrittenAsTitle(const QString& text);
/// Gives that name to a speaker, or asks whether it is one. It doesn't fit where it is none.
Reading renames(const QString& speaker, const QString& name, Naming naming);

/// The one whom a new name means: "Bob Miller" and "Bobby" are Bob, and "Anne" Ann Lee. Empty for nobody.
QString speakerLike(const QString& name, const QStringList& speakers);
/// "Ann is spelled Anne" leaves her surname.
QString respelled(const QString& name, const QString& speaker);

/*
 * Finds recordings, contacts and folders of one owner, and ranks and cuts the hits. A query for
 * recordings of three or more characters goes through the full-text index, completed by the rows
 * that the index doesn't hold yet, and a shorter one through the titles alone. Contacts and
 * folders are few enough columns to be read row by row and compared in memory. The reads run as
 * one function on a reader of the database, so a search sees a single state. `noteText` is the one
 * method that writes: it adds words to a stored transcript.
 */
#include "app/repositories/search/search_repository.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>

#include "app/repositories/assignments.h"
#include "app/repositories/people/voice_owner.h"
#include "app/repositories/recording_list_columns.h"
#include "app/repositories/search/transcript_excerpt.h"
#include "core/values/search_text.h"

namespace {

// Holds for each kind of search on its own.
constexpr qsizetype kMostHits = 50;
constexpr qsizetype kIndexedLetters = 3;

/// In characters: an emoji takes several units of a QString.
qsizetype lengthOf(const QString& text) { return text.toUcs4().size(); }

// Any run of white space separates two words. An empty query gives one empty word, which occurs in
// every text, so contacts and folders then match without a filter.
QStringList allWordsOf(const QString& query) { return searchText(query).simplified().split(u' '); }

// Words and texts below are compared as `searchText` gives them.

/// What has to occur in a recording: the words that the index knows, else all of it as it stands.
QStringList wordsOf(const QString& query) {
  // Short words are dropped beside longer ones, as the index can't find them: "ab meeting" asks
  // for "meeting". If all are short, as in "to do", the whole query is looked for as one piece.
  QStringList words;
  for (const QString& word : allWordsOf(query))
    if (lengthOf(word) >= kIndexedLetters) words << word;
  return words.isEmpty() ? QStringList(searchText(query).trimmed()) : words;
}

// The text is converted once, in the capture, and not again for each word. The words must have
// been converted already.
bool allIn(const QStringList& words, const QString& text) {
  return std::ranges::all_of(
      words, [searched = searchText(text)](const QString& word) { return searched.contains(word); });
}

QStringList plainWordsIn(const QString& text) {
  // Splits at everything but letters, digits and apostrophes, so "twenty-one" gives two words. The
  // expression is static to be compiled just once.
  static const QRegularExpression between(QStringLiteral("[^\\p{L}\\p{N}']+"));
  return searchText(text).split(between, Qt::SkipEmptyParts);
}

/// What was heard, and behind it the paragraphs of `text` with a word that wasn't.
QString withNewWords(QString heard, const QString& text) {
  // Compares sets of words, so their order and number don't matter. With "hello bob" heard and the
  // paragraphs "hello" and "bob smith", only the second is added. A paragraph without words counts
  // as known and is dropped.
  const QStringList words = plainWordsIn(heard);
  const QSet<QString> known(words.begin(), words.end());
  QStringList paragraphs;
  for (const QString& paragraph : text.split(u'\n'))
    if (!std::ranges::all_of(plainWordsIn(paragraph),
                             [&](const QString& word) { return known.contains(word); }))
      paragraphs << paragraph;
  return paragraphs.isEmpty() ? heard : heard + TranscriptExcerpt::kNextText + paragraphs.join(u'\n');
}

/// Quoted, so that nothing of it is an operator.
QString matchExpression(QStringList words) {
  // A quote within a word is doubled, so a"b becomes "a""b". Parts that are separated by a space
  // all have to occur.
  for (QString& word : words) word = u'"' + word.replace(u'"', QLatin1String("\"\"")) + u'"';
  return words.join(u' ');
}

/// The first ones, those of which a name begins with what was typed before the others.
template <class Item, class Names>
QList<Item> bestOf(const QList<Item>& found, const QString& query, Names names) {
  const QString typed = searchText(query).trimmed();
  // Two lists instead of a sort: within each of them the hits keep the order in which they came
  // from the database.
  QList<Item> first, others;
  for (const Item& item : found) {
    const QStringList all = names(item);
    const bool isFirst =
        std::ranges::any_of(all, [&](const QString& name) { return searchText(name).startsWith(typed); });
    (isFirst ? first : others) << item;
  }
  return (first + others).mid(0, kMostHits);
}

/// One search in the library.
class RecordingSearch {
 public:
  // The statements are prepared once here, because `look` runs them for hit after hit.
  RecordingSearch(Reader& reader, const QString& ownerId, const QString& query)
      : reader_(reader),
        ownerId_(ownerId),
        words_(wordsOf(query)),
        excerpts_(words_),
        row_(reader.prepare("SELECT " + kRecordingListColumns +
                            " FROM recordings WHERE id = ? AND owner_id = ? AND deleted_at IS NULL")),
        transcript_(reader.prepare("SELECT transcript_text FROM recordings WHERE id = ?")) {}

  QList<RecordingSearchResult> run(const SearchRepository::Overtaken& overtaken) {
    // Asked again before each hit, so a search that a newer one has overtaken stops early and
    // returns what it has. `overtaken` may be empty, and then only the number of results counts.
    const auto goesOn = [&] { return results_.size() < kMostHits && !(overtaken && *overtaken); };
    // What the index doesn't hold yet.
    reader_.each(
        "SELECT id, title FROM ps_data__recordings WHERE rowid IN (SELECT row FROM ps_late_text WHERE source "
        "= 'recordings')",
        {}, [&](const Row& row) {
          if (goesOn() && allIn(words_, row.text(1))) look(row.text(0));
        });
    // Only numbers: what else the index holds of a match lies beside its whole transcript.
    const QList<qint64> ranked =
        reader_.all("SELECT rowid FROM fts_recordings WHERE fts_recordings MATCH ? ORDER BY rank",
                    {matchExpression(words_)}, [](const Row& row) { return row.integer(0); });
    const auto id = reader_.prepare("SELECT id FROM ps_data__recordings WHERE rowid = ?");
    for (const qint64 number : ranked) {
      // The ranked numbers are all read by now, but the costly part, reading rows and transcripts,
      // ends here.
      if (!goesOn()) break;
      id->each({number}, [&](const Row& row) { look(row.text(0)); });
    }
    nameSpeakers();
    // Moves the results out, so an object is good for one run.
    return std::move(results_);
  }

 private:
  void look(const QString& id) {
    // The same recording can come from the late rows and from the index. It is noted even if it is
    // then turned down, so it isn't read twice.
    if (seen_.contains(id)) return;
    seen_.insert(id);
    // This query also filters by owner and trash, which the searches that led here don't do. For
    // such a recording it gives no row, and nothing is added.
    row_->each({id, ownerId_}, [&](const Row& row) {
      RecordingSearchResult result{.recording = RecordingReader()(row)};
      const QString summary = result.recording.summary.value_or(QString());
      const QString both = result.recording.title + u'\n' + summary;
      std::optional<TranscriptExcerpt::Found> found;
      // The transcript is read only if title and summary together lack a word. If nothing is found
      // there either, the recording is dropped.
      if (!allIn(words_, both)) {
        transcript_->each({id},
                          [&](const Row& text) { found = excerpts_.findInLong(text.rawText(0), both); });
        if (!found) return;  // Only a voice's id looks like it.
      }
      // One word in the title is enough to go without a snippet. Otherwise an excerpt of the
      // summary is preferred to one of the transcript, made with just those words that occur in
      // the summary.
      result.matchedTitle = excerpts_.anyIn(result.recording.title);
      if (result.matchedTitle)
        found.reset();
      else if (excerpts_.anyIn(summary))
        found = TranscriptExcerpt(wordsIn(summary)).find(summary);
      if (found) result.snippet = found->text;
      // Added together with the result, even when there is no voice, because `nameSpeakers` pairs
      // the two lists by position.
      voices_ << (found ? found->voiceId : QString());
      results_ << result;
    });
  }

  QStringList wordsIn(const QString& text) const {
    QStringList found;
    for (const QString& word : words_)
      if (allIn({word}, text)) found << word;
    return found;
  }

  void nameSpeakers() {
    // The two parameters are the voice and the recording, in the order in which they are bound
    // below.
    const auto contact = reader_.prepare("SELECT * FROM contacts WHERE id = " + ownerOfVoice("?1", "?2"));
    for (qsizetype i = 0; i < results_.size(); i++) {
      if (voices_[i].isEmpty()) continue;
      QString name;
      contact->each({voices_[i], results_[i].recording.id},
                    [&](const Row& row) { name = Contact::fromRow(row).fullName(); });
      // A voice's id comes only with an excerpt, so the snippet has a value here.
      QString& snippet = *results_[i].snippet;
      // Takes away leading dots so that they aren't doubled: "...and then" becomes "Ann: ...and
      // then", and so does "and then". A voice without a named contact is called "Unknown".
      if (snippet.startsWith(QLatin1String("..."))) snippet.remove(0, 3);
      snippet.prepend((name.isEmpty() ? QStringLiteral("Unknown") : name) + ": ...");
    }
  }

  Reader& reader_;
  const QString ownerId_;
  const QStringList words_;
  const TranscriptExcerpt excerpts_;
  const std::unique_ptr<Statement> row_, transcript_;
  QSet<QString> seen_;
  QStringList voices_;  ///< Of the snippets, one for each result.
  QList<RecordingSearchResult> results_;
};

/// Without the index, which doesn't know so few letters.
QList<RecordingSearchResult> searchTitles(Reader& reader, const QString& ownerId, const QString& query) {
  struct Title {
    QString id, title;
  };
  // The query stays in one piece here, inner space included. An empty one matches every title and
  // so gives the newest recordings.
  const QStringList typed{searchText(query).trimmed()};
  QList<Title> found;
  // Reads just ids and titles of the whole library. The other columns are fetched below for the
  // hits that are left after ranking and cutting.
  reader.each(
      "SELECT id, title FROM recordings WHERE owner_id = ? AND deleted_at IS NULL ORDER BY created_at DESC",
      {ownerId}, [&](const Row& row) {
        const QString title = row.text(1);
        if (allIn(typed, title)) found.append({row.text(0), title});
      });
  const auto byId = reader.prepare("SELECT " + kRecordingListColumns + " FROM recordings WHERE id = ?");
  QList<RecordingSearchResult> results;
  for (const Title& hit : bestOf(found, query, [](const Title& item) { return QStringList(item.title); }))
    byId->each({hit.id}, [&](const Row& row) {
      results.append({.recording = RecordingReader()(row), .matchedTitle = true});
    });
  return results;
}

}  // namespace

Task<QList<Recording>> SearchRepository::getRecentRecordings(QString ownerId) const {
  return database_->read([ownerId](Reader& reader) {
    return reader.all(
        "SELECT " + kRecordingListColumns +
            " FROM recordings WHERE owner_id = ? AND deleted_at IS NULL ORDER BY created_at DESC "
            "LIMIT 4",
        {ownerId}, RecordingReader());
  });
}

Task<QList<RecordingSearchResult>> SearchRepository::searchRecordings(QString ownerId, QString query,
                                                                      Overtaken overtaken) const {
  // The parameters are copied into the function, since they are gone once this method has returned
  // its task.
  return database_->read([=](Reader& reader) {
    // Counted without the space around it, so "ab " still goes to the titles.
    return lengthOf(query.trimmed()) < kIndexedLetters
               ? searchTitles(reader, ownerId, query)
               : RecordingSearch(reader, ownerId, query).run(overtaken);
  });
}

// Adds to the transcript those paragraphs of `text` that contain words it lacks, so that a search
// can find them. Reading and writing are two separate steps.
Task<> SearchRepository::noteText(QString recordingId, QString text) const {
  const auto noted = co_await database_->read([=](Reader& reader) {
    const QString stored = reader.text("SELECT transcript_text FROM recordings WHERE id = ?", {recordingId});
    // Keeps just what was heard, the part before the first separator, so a repeated call replaces
    // the paragraphs added earlier instead of piling them up. Without a transcript nothing is
    // noted.
    const QString now =
        stored.isEmpty() ? stored : withNewWords(stored.section(TranscriptExcerpt::kNextText, 0, 0), text);
    return now == stored ? std::nullopt : std::optional(now);
  });
  // Nothing new means no write at all, so the row stays untouched.
  if (!noted) co_return;
  const auto row = Assignments().set("transcript_text", *noted);
  co_await database_->execute(row.sql("recordings"), row.values(recordingId));
}

Task<QList<Contact>> SearchRepository::searchContacts(QString ownerId, QString query) const {
  return database_->read([=](Reader& reader) {
    // Short words count as well here, because no index is involved.
    const QStringList words = allWordsOf(query);
    QList<Contact> found;
    // `last_name IS NULL` is 0 for a contact with a last name and 1 for one without, so the latter
    // come last. The id settles the order of namesakes.
    reader.each(
        "SELECT * FROM contacts WHERE owner_id = ? AND deleted_at IS NULL ORDER BY last_name IS NULL, "
        "last_name, first_name, id",
        {ownerId}, [&](const Row& row) {
          const QStringList fields{row.text("first_name"), row.text("last_name"), row.text("email"),
                                   row.text("job_title")};
          // The words may be spread over the fields, so a first name and a job title find a
          // contact together. The line breaks keep a word from matching across two fields, since
          // no word contains one.
          if (allIn(words, fields.join(u'\n'))) found << Contact::fromRow(row);
        });
    return bestOf(found, query, [](const Contact& contact) {
      // The last name counts as a beginning too, so "smi" brings an Ann Smith to the front. A
      // missing one is an empty text, which begins with nothing that was typed.
      return QStringList{contact.fullName(), contact.lastName.value_or(QString())};
    });
  });
}

Task<QList<Folder>> SearchRepository::searchFolders(QString ownerId, QString query) const {
  return database_->read([=](Reader& reader) {
    const QStringList words = allWordsOf(query);
    QList<Folder> found;
    reader.each("SELECT * FROM folders WHERE owner_id = ? ORDER BY title, id", {ownerId},
                [&](const Row& row) {
                  // A word may come from the title or the description, but only the beginning of
                  // the title moves a folder ahead of the others.
                  if (allIn(words, row.text("title") + u'\n' + row.text("description")))
                    found << Folder::fromRow(row);
                });
    return bestOf(found, query, [](const Folder& folder) { return QStringList(folder.title); });
  });
}

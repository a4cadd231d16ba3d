/*
 * Checks how people are attached to voices: in one recording, across the recordings of a show, and
 * on a second computer. The first test follows one contact with a picture through the editor, the
 * recording's page, the search and a fresh set of folders. The second uses a fixture that tells a
 * local server which transcript to give next and then drops a file, so that the same two voices
 * return each week. Names are read off the speaker labels in the window, not out of the database.
 */
#include <httplib.h>

#include <QImage>

#include "app/start/testing/window_journey.h"
#include "core/wire/transcript.h"

namespace in_the_window {

namespace {

/// In three weeks the same two voices are heard, in turns.
struct WeeklyShow : Journey {
  // The cards' names in the order of publishing, each "card " followed by the recording's id.
  QStringList cards;

  void publish(const QString& week) {
    // The two speaker ids are the same for every week; by them the program can know the voices
    // again.
    Transcript talk{
        "en", 4000, {"aaaaaaaa-aaaa-4aaa-8aaa-aaaaaaaaaaaa", "bbbbbbbb-bbbb-4bbb-8bbb-bbbbbbbbbbbb"}, {}};
    // Four turns of a second each, with two words. Turn 1 belongs to speaker 1 and has its words
    // at 1000 to 1400 and 1500 to 1900.
    for (int turn = 0; turn < 4; turn++)
      talk.words << SpokenWord{"Turn", turn * 1000, turn * 1000 + 400, turn % 2}
                 << SpokenWord{QString::number(turn), turn * 1000 + 500, turn * 1000 + 900, turn % 2};
    // The outcome has to be with the server before the file is dropped, because the drop sets off
    // the work that asks for it.
    const auto answer =
        httplib::Client("127.0.0.1", page.port())
            .Post("/seed/outcomes",
                  {{"Authorization", "Bearer " + resultOf(auth.accessToken()).toStdString()}},
                  "[{\"transcript\": " + talk.toFile().toStdString() + "}]", "application/json");
    ASSERT_TRUE(answer && answer->status == 200);
    speakToFile("Welcome to the program. Today we talk about the history of the city.",
                folder.path(week + ".m4a"));
    drop(folder.path(week + ".m4a"), QPoint(900, 400));
    ASSERT_TRUE(says("title", week) && edits());
    // Reached only if the editor has opened, since a failed ASSERT returns before it.
    cards << "card " + editing().recordingId();
  }
  void name(const QString& speaker, const QString& person) {
    ASSERT_TRUE(view->waitFor([&] { return isFree(view->find(speaker)); }, 20'000));
    view->click(speaker);
    ASSERT_TRUE(shows("person " + person));
    view->click("person " + person);
    // The list of people must have closed, or it would lie over the next label.
    ASSERT_TRUE(view->waitFor([&] { return !view->find("person " + person); }));
  }
  /// Whether these people speak one after the other.
  bool speak(const QStringList& people) {
    QStringList names;
    // Counts up from speaker0 until a label is missing and passes over hidden ones. When turns 1
    // to 3 all belong to Cleo, two names are left: Ann, Cleo.
    const auto isSo = [&] {
      names.clear();
      for (int i = 0; const QQuickItem* speaker = view->find("speaker" + QString::number(i)); i++)
        if (speaker->isVisible()) names << speaker->property("name").toString();
      return names == people;
    };
    if (view->waitFor(isSo, 20'000)) return true;
    // Reports the names as last read, which tells more than a bare false.
    ADD_FAILURE() << names.join(", ").toStdString();
    return false;
  }
};

}  // namespace

TEST_F(Journey, People) {
  // The recording is named after its file, without the ending.
  const QString title = "talk";
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  QImage photo(900, 700, QImage::Format_RGB32);
  photo.fill(QColor(0xE0, 0x80, 0x20));
  ASSERT_TRUE(photo.save(folder.path("ben.png")));
  openWindow();
  ASSERT_TRUE(createAccount());

  view->click("people");
  ASSERT_TRUE(shows("personName")) << "everybody begins with their own contact";
  view->click("addPerson");
  ASSERT_TRUE(shows("firstName") && view->waitFor([&] { return isFree(view->find("choosePicture")); }));
  const auto person = FilePicker::answerWith([&](auto&) { return QStringList(folder.path("ben.png")); });
  view->click("choosePicture");
  ASSERT_TRUE(shows("removePicture"));
  view->click("firstName");
  write("firstName", "Ben");
  view->key(Qt::Key_Tab);
  view->type("Adams");
  shootBoth("add-person");
  view->click("save");
  ASSERT_TRUE(says("personName", "Ben Adams"));
  // Kept for the second computer, where the picture must turn up under the same id.
  const QString picture = *holders->account()->contacts()->selectedContact().avatarFileId;

  view->click("podcasts");
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", title));
  ASSERT_TRUE(opensEditor());
  const auto rests = [&] { return isFree(view->find("speaker0")); };
  ASSERT_TRUE(view->waitFor(rests, 20'000));
  view->click("speaker0");
  ASSERT_TRUE(shows("person Ben Adams"));
  shootBoth("choose-speaker");
  view->click("person Ben Adams");
  // Reads the label each time, so it follows both the user's own changes and those that arrive
  // through the database.
  const auto isBen = [&] { return view->item("speaker0")->property("name") == "Ben Adams"; };
  EXPECT_TRUE(view->waitFor(isBen));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(view->waitFor([&] { return !isBen(); }));
  view->click("speaker0");
  ASSERT_TRUE(shows("person Ben Adams"));
  view->click("person Ben Adams");
  EXPECT_TRUE(view->waitFor(isBen));
  // Another computer gives the voice to somebody else, and back.
  const auto giveVoiceTo = [&](const char* who) {
    resultOf(session->db()->execute(
        QString("UPDATE contact_voice_embeddings SET contact_id = (SELECT id FROM contacts WHERE ") + who +
            ')',
        {}));
  };
  giveVoiceTo("first_name <> 'Ben'");
  EXPECT_TRUE(view->waitFor([&] { return !isBen(); }));
  giveVoiceTo("first_name = 'Ben'");
  EXPECT_TRUE(view->waitFor(isBen));
  leaveEditor();
  // They are named on the recording's page too, below what it says of the language.
  resultOf(session->db()->execute("UPDATE recordings SET ai_metadata = '{\"language\": \"de\"}'", {}));
  EXPECT_TRUE(shows("attendee Ben Adams") && shows("languageNotice"));
  shootBoth("hosts-and-guests");

  view->click("people");
  view->click("contact Ben Adams");
  EXPECT_TRUE(says("personName", "Ben Adams") && shows("appearance " + title));
  shootBoth("person");

  view->key(Qt::Key_P, Qt::ControlModifier);
  write("pickerField", "history");
  // A reference to the state's list, so the wait below sees the results come in.
  const auto& hits = holders->account()->search()->state().podcastResults;
  ASSERT_TRUE(view->waitFor([&] { return !hits.isEmpty(); }, 20'000));
  // The snippet names who speaks, and the brackets mark the word that was searched for.
  EXPECT_TRUE(hits[0].snippet->startsWith("Ben Adams: ...") && hits[0].snippet->contains("【history】"));
  shootBoth("found");
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_TRUE(says("title", title));
  EXPECT_TRUE(holders->navigation()->isOnPodcasts());

  // Another computer of the same user.
  ASSERT_TRUE(view->waitFor([&] {
    // The database can still be absent, so it is tested first. The window may close only when the
    // one picture has reached this state; the other computer waits for it below.
    return session->state().db &&
           resultOf(session->state().db->read([](Reader& reader) {
             return reader.number("SELECT count(*) FROM avatar_attachments WHERE state = 3");
           })) == 1;
  }));
  closeWindow();
  // New folders between closing and starting make this a computer that holds nothing yet.
  AppPaths::setRoots({folder.path("other data"), folder.path("other cache"), {}});
  startProgram();
  openWindow();
  ASSERT_TRUE(shows("people"));
  view->click("people");
  ASSERT_TRUE(shows("contact Ben Adams"));
  EXPECT_TRUE(view->waitFor([&] { return !AvatarService::getLocalAvatarPath(picture).isEmpty(); }, 20'000));
  view->click("contact Ben Adams");
  EXPECT_TRUE(says("personName", "Ben Adams") && shows("appearance " + title));
  shootBoth("other-computer");
}

TEST_F(WeeklyShow, ANameThatIsCorrectedStaysInItsRecording) {
  openWindow();
  ASSERT_TRUE(createAccount());
  for (const char* person : {"Ann", "Bob", "Cleo"})
    ASSERT_TRUE(resultOf(holders->account()->contacts()->createContact({.firstName = person})));
  publish("first");
  name("speaker0", "Ann");
  name("speaker1", "Bob");
  // Only the first two labels were named; turns 2 and 3 follow because they are the same voices.
  EXPECT_TRUE(speak({"Ann", "Bob", "Ann", "Bob"}));
  leaveEditor();
  publish("second");
  EXPECT_TRUE(speak({"Ann", "Bob", "Ann", "Bob"})) << "who is known comes with their name";
  leaveEditor();
  publish("third");
  // Again one label is changed and both of that voice's turns follow, but only in this recording.
  name("speaker1", "Cleo");
  EXPECT_TRUE(speak({"Ann", "Cleo", "Ann", "Cleo"}));
  // She is heard already, and gets only what stands there.
  name("speaker2", "Cleo");
  EXPECT_TRUE(speak({"Ann", "Cleo"}));
  view->key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(speak({"Ann", "Cleo", "Ann", "Cleo"}));
  leaveEditor();
  // The correction of the third week must not reach back into the first two.
  for (const QString& card : cards.first(2)) {
    view->click(card);
    // mid(5) cuts off "card ". Without this wait the editor could open on the recording that was
    // shown before.
    ASSERT_TRUE(
        view->waitFor([&] { return shownRecording() && shownRecording()->recording().id == card.mid(5); }));
    ASSERT_TRUE(edits());
    EXPECT_TRUE(speak({"Ann", "Bob", "Ann", "Bob"}));
    leaveEditor();
  }
}

}  // namespace in_the_window

/*
 * Drives the views about people as a user would, with clicks and keys in a real view on top of a
 * signed-in test account. PeopleWindow creates the account and two contacts, opens QML and puts
 * the speaker picker on it; answers of the picker land in `chosen`. Contacts and the database
 * follow an action with a delay, so the tests wait for a condition before they go on or compare.
 */
#include <gtest/gtest.h>

#include <QImage>

#include "app/state/holders/account_holders.h"
#include "app/state/people/speaker_assignment.h"
#include "app/testing/test_session.h"
#include "core/files/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/print_text.h"
#include "testing/shoot_both.h"
#include "testing/wait_for.h"
#include "ui_kit/views/buttons/button_look.h"

namespace {

/// The people of an account, and a window in which a speaker's name can be clicked.
struct PeopleWindow : testing::Test {
  // The order counts: members are destroyed from the last to the first, so the view goes before
  // the account it shows, and the account before its session.
  TestSession session;
  std::unique_ptr<AccountHolders> account;
  std::unique_ptr<ViewDriver> view;
  Contact ann, ben;
  QStringList chosen;  ///< The ids of the contacts. Empty: the speaker was unlinked.

  // Not in the constructor: a derived fixture's constructor runs before SetUp() and can still
  // change the credentials that are used for signing in.
  void SetUp() override {
    session.signIn("ann");
    account = std::make_unique<AccountHolders>(
        AccountHolders::Window{session.cubit, std::make_shared<NavigationCubit>(),
                               std::make_shared<DetailPaneCubit>()},
        session.auth, session.preferences,
        RecordingCubit::Services{.auth = session.auth,
                                 .analytics = session.analytics,
                                 .maintenance = session.maintenance,
                                 .preferences = session.preferences,
                                 .clock = SystemClock::instance()});
    ann = add("Ann", "Berg", "ann@example.org");
    ben = add("Ben", "Adams", "");
  }
  Contact add(const QString& first, const QString& last, const QString& email) {
    const auto contact =
        resultOf(account->contacts()->createContact({.email = email, .firstName = first, .lastName = last}));
    // The new contact turns up in the list a little later, and the picker and the edit form need
    // it there. EXPECT, because ASSERT can't be used in a function that returns a value.
    EXPECT_TRUE(contact && waitFor([&] { return account->contacts()->find(contact->id).has_value(); }));
    return contact.value_or(Contact());
  }
  void open(const QByteArray& qml, const QVariantMap& inputs = {}) {
    view = std::make_unique<ViewDriver>(qml, inputs, QSize(900, 760));
  }
  // Takes the id by value, as a coroutine should, and finishes at once. An empty id stands for
  // unlinking.
  Task<> choose(QString contactId) {
    chosen << contactId;
    co_return;
  }
  void ask(SpeakerQuestion question) {
    // A view that is already open is used again, so one test can ask several times.
    if (!view)
      open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
    question.assign = [this](const Contact& contact) { return choose(contact.id); };
    // Where the contacts are restricted, the question offers no way to unlink.
    if (!question.allowedContactIds) question.unlink = [this] { return choose({}); };
    SpeakerAssignment::ask(account->sharedContacts(), std::move(question), view->root(),
                           QRectF(300, 40, 80, 20));
    // A failure here leaves ask() but not the test that called it.
    ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField"); }));
  }
  bool pickerCloses() {
    return view->waitFor([&] { return !view->find("pickerField"); });
  }
};

/// Who signed up with an address that the form would refuse.
struct UnusualAddress : PeopleWindow {
  // Runs before SetUp(), so the user signs in with this address.
  UnusualAddress() { session.credentials->email = "ann+pod@home"; }
};

}  // namespace

TEST_F(PeopleWindow, ASpeakerIsLinkedToWhomIsChosenAndUnlinkedByTheSameClick) {
  ask({});
  shootBoth(*view, "assign-speaker");
  // Upper and lower case must not matter.
  view->type("bEN");
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_TRUE(pickerCloses());
  // Who types a name means the only one who has it.
  QString current = ben.id;
  for (const Contact& person : {ann, ben, ben}) {
    ask({.currentContactId = current});
    view->type(person.firstName.toLower());
    view->key(Qt::Key_Return);
    EXPECT_TRUE(pickerCloses());
    // The next question starts from the person just chosen; in the last round Ben is typed while
    // he is linked already.
    current = person.id;
  }
  ask({.currentContactId = ben.id});
  view->click("person Ben Adams");
  EXPECT_TRUE(pickerCloses());
  // Five questions leave four entries: typing the name of the person who is linked changes
  // nothing, while the click on that person unlinks and adds the empty id.
  EXPECT_EQ(chosen, QStringList({ben.id, ann.id, ben.id, ""}));
}

TEST_F(PeopleWindow, SomebodyNewGetsTheTypedNameAndTheVoice) {
  // The form opens by the Return key and by the button. The first round closes it again with
  // Escape; the second leaves it open for the checks that follow.
  for (const bool byKey : {true, false}) {
    ask({});
    view->type("Cleo van Dyk");
    byKey ? view->key(Qt::Key_Return) : view->click("createSpeaker");
    ASSERT_TRUE(view->waitFor([&] { return view->find("firstName"); }));
    if (!byKey) break;
    view->key(Qt::Key_Escape);
    ASSERT_TRUE(view->waitFor([&] { return !view->find("firstName"); }));
  }
  // The typed text is split at its first space, so a last name of several words stays whole.
  EXPECT_EQ(view->item("lastName")->property("text"), "van Dyk");
  // Without a dot in the domain the form refuses the address and stays open, so it can be
  // corrected.
  view->item("email")->setProperty("text", "nobody@nowhere");
  view->click("save");
  EXPECT_EQ(view->item("email")->property("errorText"), "Invalid email format");
  shootBoth(*view, "add-person");
  // The apostrophe and the plus must pass the check and reach the database unchanged.
  view->item("email")->setProperty("text", "cleo.o'neil+pod@example.org");
  view->click("save");
  // Saving the new person also answers the question about the speaker, with the new id.
  ASSERT_TRUE(view->waitFor([&] { return chosen.size() == 1; }));
  EXPECT_EQ(session.text("SELECT first_name || '/' || last_name || '/' || email FROM contacts WHERE id = '" +
                         chosen[0] + '\''),
            "Cleo/van Dyk/cleo.o'neil+pod@example.org");
}

TEST_F(PeopleWindow, WordsMoveOnlyToThoseWhoAreAllowed) {
  ask({.currentContactId = ann.id, .allowedContactIds = QSet<QString>{ann.id}});
  // With a list of allowed people, nobody can be created and nobody else is offered.
  EXPECT_FALSE(view->find("createSpeaker"));
  EXPECT_FALSE(view->find("person Ben Adams"));
  view->click("person Ann Berg");
  EXPECT_TRUE(pickerCloses());
  // Ann was the current one, and still the click chooses her again, because this question has no
  // unlink.
  EXPECT_EQ(chosen, QStringList(ann.id));
}

TEST_F(PeopleWindow, ACardTellsHostsGuestsAndTheDeletedApart) {
  // The cards refer to this recording, and a click on a role writes to its contacts.
  session.run("INSERT INTO recordings(id, owner_id, title) VALUES ('talk', 'ann', 'Talk')");
  // The same banner stands here at two widths, and the second card is a deleted person's. The
  // required properties are filled from the map behind the QML.
  open(R"(
    import QtQuick
    import Orvo.AppModels
    import Orvo.AppState
    import Orvo.Kit
    import Orvo.PeopleViews
    Rectangle {
      id: root
      required property AccountHolders account
      required property contact ann
      required property contact ben
      width: 900; height: 300; color: Theme.bg0
      Column {
        width: parent.width
        spacing: 8
        DeletedItemBanner { width: parent.width; message: "This person was deleted today and will be permanently removed in 30 days." }
        DeletedItemBanner { width: 420; message: "This person was deleted today and will be permanently removed in 30 days." }
        AttendeeContactCard { width: 420; account: root.account; person: root.ann; recordingId: "talk" }
        AttendeeContactCard { width: 420; account: root.account; person: root.ben; recordingId: "talk"; isDeleted: true }
      }
    })",
       {{"account", QVariant::fromValue(account.get())},
        {"ann", QVariant::fromValue(ann)},
        {"ben", QVariant::fromValue(ben)}});
  shootBoth(*view, "attendees");
  view->click("role");
  // All ids are joined, so a second person in the table would make the comparison fail.
  EXPECT_TRUE(view->waitFor(
      [&] { return session.text("SELECT group_concat(contact_id) FROM recording_contacts") == ann.id; }));
}

TEST_F(PeopleWindow, APictureThatCannotBeReadLeavesTheOneBefore) {
  open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
  account->contactActions()->showCreateModal();
  ASSERT_TRUE(view->waitFor([&] { return view->find("choosePicture"); }));
  // Higher than wide, so the picture isn't square to begin with.
  QImage photo(40, 60, QImage::Format_RGB32);
  photo.fill(Qt::blue);
  const TemporaryFolder folder;
  ASSERT_TRUE(photo.save(folder.path("good.png")));
  // Neither holds a picture, but they fail differently: the JPEG by name gets as far as the
  // decoder, the GIF is refused for its type.
  for (const char* name : {"damaged.jpg", "drawing.gif"})
    writeFileAtomically(folder.path(name), "no picture");
  QString chosen;
  // `chosen` is read when the picker asks, not here, so pick() has to set it before it clicks.
  const auto person = FilePicker::answerWith([&](auto&) { return QStringList(folder.path(chosen)); });
  const auto pick = [&](const QString& name) {
    chosen = name;
    view->click("choosePicture");
  };
  // The two failures have different words, so a toast left from the first can't pass for the
  // second.
  const auto told = [&](const QString& words) {
    return view->waitFor([&] {
      return std::ranges::any_of(OrvoToast::instance().rows(),
                                 [&](auto& row) { return row.message == words; });
    });
  };
  pick("damaged.jpg");
  EXPECT_TRUE(told("Failed to decode image"));
  // No picture has been taken yet, so there is nothing to remove.
  EXPECT_FALSE(view->item("removePicture")->isVisible());
  pick("good.png");
  // The buttons have made room for each other.
  const auto standsBeside = [&] {
    const QQuickItem *remove = view->item("removePicture"), *choose = view->item("choosePicture");
    return remove->isVisible() && remove->x() > choose->x() + choose->width();
  };
  EXPECT_TRUE(view->waitFor(standsBeside));
  pick("drawing.gif");
  EXPECT_TRUE(told("Please select a JPEG or PNG image"));
  // The button is still there after the refused file, so the good picture has been kept.
  EXPECT_TRUE(view->item("removePicture")->isVisible());
  shootBoth(*view, "person-picture");
}

TEST_F(PeopleWindow, ANewPersonCanBeSavedWithoutScrollingInALowWindowToo) {
  open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
  account->contactActions()->showCreateModal();
  ASSERT_TRUE(view->waitFor([&] { return view->find("save"); }));
  // Climbs from a field to the nearest item around it that has a contentHeight, the one that
  // scrolls. An item without this property gives an invalid value.
  const QQuickItem* fields = view->item("firstName");
  while (!fields->property("contentHeight").isValid()) fields = fields->parentItem();
  for (const int height : {700, 768, 1080}) {
    view->resize({1024, height});
    // Content no higher than its frame needs no scrolling.
    EXPECT_TRUE(view->waitFor([&] {
      return fields->property("contentHeight").toDouble() <= fields->height();
    })) << height;
    shootBoth(*view, "new-person-" + QString::number(height));
  }
  view->resize({911, 540});  // A small screen at a scale of 1.5: the fields scroll.
  EXPECT_TRUE(view->waitFor([&] { return fields->property("contentHeight").toDouble() > fields->height(); }));
  shootBoth(*view, "new-person-540");
  // Even while the fields scroll, both names can be reached and the save button clicked.
  view->click("lastName");
  view->type("Berg");
  view->click("firstName");
  view->type("Eva");
  view->click("save");
  // The form closes once the person is saved.
  EXPECT_TRUE(view->waitFor([&] { return !view->find("save"); }));
}

TEST_F(PeopleWindow, AnUntouchedFormIsSavedOnlyOnceTheCursorIsPlaced) {
  open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
  account->contactActions()->showEditModal(ben);
  ASSERT_TRUE(view->waitFor([&] { return view->find("jobTitle"); }));
  // Asks the button itself each time, so it can serve as a condition to wait for.
  const auto canSave = [&] { return view->item("save")->property("usable").toBool(); };
  // The form puts the focus on the first name by itself. Waiting for that makes sure that the next
  // check sees the form after it, and that this focus alone doesn't allow saving.
  EXPECT_TRUE(view->waitFor([&] { return view->item("firstName")->property("hasFocus").toBool(); }));
  EXPECT_FALSE(canSave());
  view->click("jobTitle");
  EXPECT_TRUE(view->waitFor(canSave));
}

TEST_F(PeopleWindow, WhoIsDeletedElsewhereDuringAnEditIsNotShownAgain) {
  open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
  account->navigation()->navigateToContacts();
  // Ann is selected while Ben is edited, so a selection that jumps to Ben would be noticed.
  account->contacts()->selectContact(ann);
  account->contactActions()->showEditModal(ben);
  ASSERT_TRUE(view->waitFor([&] { return view->find("jobTitle"); }));
  // Written straight to the database, past the open form, as a deletion from another device would
  // come in.
  session.run("UPDATE contacts SET deleted_at = '2026-03-05T12:00:00Z' WHERE first_name = 'Ben'");
  // The edit must go on only after the list has lost Ben, or the test would check an ordinary
  // save.
  ASSERT_TRUE(view->waitFor([&] { return !account->contacts()->find(ben.id); }));
  view->click("jobTitle");
  view->type("Sailor");
  view->click("save");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("jobTitle"); }));
  // The edit isn't lost: it is stored in the deleted contact, but the selection stays with Ann.
  EXPECT_EQ(session.text("SELECT job_title FROM contacts WHERE first_name = 'Ben'"), "Sailor");
  EXPECT_EQ(account->contacts()->selectedContact().id, ann.id);
}

TEST_F(UnusualAddress, OfTheUserKeepsNobodyFromEditingTheirOwnContact) {
  // Made through the contacts and not the form, which would refuse an address without a dot.
  const Contact own = add("Ann", "Pod", "ann+pod@home");
  open("import QtQuick\nimport Orvo.Kit\nRectangle { width: 900; height: 760; color: Theme.bg0 }");
  account->contactActions()->showEditModal(own);
  ASSERT_TRUE(view->waitFor([&] { return view->find("jobTitle"); }));
  // The field is hidden, so the user couldn't correct the address; it must neither block the save
  // nor be changed by it.
  EXPECT_FALSE(view->item("email")->isVisible());
  view->click("jobTitle");
  view->type("Sailor");
  view->click("save");
  EXPECT_TRUE(view->waitFor([&] {
    return session.text("SELECT job_title || ' ' || email FROM contacts WHERE last_name = 'Pod'") ==
           "Sailor ann+pod@home";
  }));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("jobTitle"); }));
}

TEST(DeletedItemBanner, ADoubleClickRecoversOneThing) {
  // The root counts its own signal, so each recovery shows in the number.
  ViewDriver view(R"(
    import Orvo.PeopleViews
    DeletedItemBanner { property int recoveries; message: "Deleted"; onRecovered: recoveries++ })");
  view.doubleClick("recover");
  EXPECT_EQ(view.root()->property("recoveries"), 1);
}

TEST(DeletedItemBanner, ItsButtonsStayLightUnderThePointerInBothThemes) {
  ViewDriver view(R"(
    import Orvo.PeopleViews
    DeletedItemBanner { message: "Deleted" })");
  const auto color = [&](const char* button) {
    return view.item(button)->property("look").value<ButtonLook>().foreground;
  };
  for (const bool dark : {false, true}) {
    Theme::instance().setDark(dark);
    view.hover("remove");
    // Waits until the hover has changed the colour; otherwise the lightness of the button at rest
    // would be measured.
    EXPECT_TRUE(view.waitFor([&] { return color("remove") != color("recover"); }));
    // Lightness goes up to 255, so more than 200 is a light text. The theme is printed if it
    // fails.
    for (const char* button : {"remove", "recover"}) EXPECT_GT(color(button).lightness(), 200) << dark;
  }
}

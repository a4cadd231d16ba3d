#include <gtest/gtest.h>

#include "app/state/testing/recordings_fixture.h"
#include "app/state/trash/trash_cubit.h"
#include "app/state/trash/trash_selection.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

namespace {

/// "ab C": the recordings a and b, and the person C.
TrashState trashOf(const QString& items) {
  std::vector<Recording> recordings;
  TrashState trash;
  for (const QChar item : items) {
    if (item.isLower()) recordings.push_back({.id = item});
    if (item.isUpper()) trash.contacts.append({.id = item});
  }
  trash.recordings = std::move(recordings);
  return trash;
}

QString nameOf(const TrashSelection& next) {
  if (next.kind != TrashSelection::Select) return next.kind == TrashSelection::Keep ? "keep" : "clear";
  const auto* recording = std::get_if<Recording>(&next.item);
  return (recording ? recording->id : std::get<Contact>(next.item).id) + (next.isReplacement ? "!" : "");
}

}  // namespace

TEST(TrashSelection, WhatFollowsTakesThePlaceOfWhatHasLeft) {
  struct Case {
    const char *before, *now, *selected, *next;
  };
  for (const Case& c : std::initializer_list<Case>{{"arbC", "abC", "r", "b!"},
                                                   {"arbC", "abC", "a", "keep"},
                                                   {"aC", "a", "C", "a!"},
                                                   {"ab", "aD", "b", "D!"},
                                                   {"", "aC", "", "a"},
                                                   {"", "C", "", "C"},
                                                   {"a", "", "a", "clear"}}) {
    const QString id = c.selected;
    const bool isPerson = !id.isEmpty() && id[0].isUpper();
    const SelectedInTrash selected{isPerson ? QString() : id, isPerson ? id : QString()};
    const TrashState before = trashOf(c.before);
    EXPECT_EQ(nameOf(resolveTrashSelection(trashOf(c.now), &before, selected)), c.next) << c.before << c.now;
  }
  EXPECT_EQ(nameOf(resolveTrashSelection(trashOf("abC"), nullptr, {.recordingId = "b"})), "a");
}

struct Trash : Recordings {
  std::shared_ptr<ContactCubit> people = std::make_shared<ContactCubit>(session.cubit);
  std::shared_ptr<TrashCubit> trash = std::make_shared<TrashCubit>(session.cubit, library, people);

  void TearDown() override {
    trash->close();
    people->close();
    Recordings::TearDown();
  }
  void trashPreparation() {
    const MultitrackPreparation preparation{.id = "p",
                                            .editedAt = "2026-03-05T12:00:00Z",
                                            .revisionId = "r",
                                            .project = {"project", 1},
                                            .deletedAt = "2026-03-05T12:00:00Z"};
    session.run("INSERT INTO local_multitrack_preparations(id, owner_id, document) VALUES ('p', 'ann', ?)",
                {preparation.document()});
  }
  bool holds(size_t recordings, qsizetype contacts) {
    return waitFor([&] {
      return trash->state().recordings.size() == recordings && trash->state().contacts.size() == contacts;
    });
  }
};

TEST_F(Trash, WhatIsRecoveredWhileItIsEmptiedStays) {
  session.signIn("ann");
  add("a");
  EXPECT_TRUE(shows({"a"}));
  resultOf(library->bulkDeleteRecordings({"a"}));
  trashPreparation();
  ASSERT_TRUE(waitFor([&] { return trash->state().preparations.size() == 1; }));
  ASSERT_TRUE(holds(1, 0));
  files->deleting = [&] {
    session.run("DELETE FROM local_multitrack_preparations");
    EXPECT_TRUE(waitFor([&] { return trash->state().preparations.isEmpty(); }));
  };
  resultOf(trash->emptyTrash(trash->state()));
  EXPECT_EQ(notices(), QStringList());  // Nothing tried to delete it.
}

TEST_F(Trash, WhatCannotBeRemovedStaysAndTheUserIsTold) {
  session.signIn("ann");
  add("a");
  add("b");
  const auto ben = resultOf(people->createContact({.firstName = "Ben"}));
  EXPECT_TRUE(shows({"a", "b"}));
  resultOf(library->bulkDeleteRecordings({"a", "b"}));
  resultOf(people->deleteContact(ben->id));
  trashPreparation();
  ASSERT_TRUE(holds(2, 1));
  ASSERT_TRUE(waitFor([&] { return trash->state().preparations.size() == 1; }));
  files->refused = "delete a";
  resultOf(trash->emptyTrash(trash->state()));
  EXPECT_EQ(calls, QStringList("delete b"));
  EXPECT_EQ(notices(), QStringList({"1 of 2 recordings could not be permanently deleted.",
                                    "1 of 1 multitrack recordings could not be permanently deleted."}));
  EXPECT_TRUE(holds(2, 0));  // The files' fake leaves the rows.
  EXPECT_FALSE(trash->state().isEmptying);
}

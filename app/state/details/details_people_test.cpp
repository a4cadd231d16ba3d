/*
 * Checks the static roster() with hand-made speakers, host ids and contacts, so that no account
 * and no list model is needed. person() makes the lower-case name the id, and that id is what
 * links a speaker, a host id and a known contact.
 */
#include "app/state/details/details_people.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

namespace {

Contact person(const QString& name) { return {.id = name.toLower(), .firstName = name}; }
EmbeddingAttendee speaking(const QString& name) { return {.id = "voice", .contact = person(name)}; }

}  // namespace

TEST(DetailsPeople, SpeakersComeFirstAndOtherHostsByName) {
  Contact inTrash = person("Ted");
  inTrash.deletedAt = "2026-01-01";
  const ContactState known{.status = ContactStatus::Success,
                           .contacts = {person("Zoe"), person("ben"), person("Ann"), person("Guest")}};
  // The voice without a contact and the host id "gone" match nobody, so neither shows up below.
  // Zoe speaks and hosts, yet gets one row.
  const auto shown = DetailsPeople::roster(
      {speaking("Guest"), {.id = "unknown"}, speaking("Zoe"), {.id = "voice", .contact = inTrash}},
      {"gone", "ben", "zoe", "ann"}, known);
  QString text;
  for (const DetailsPerson& each : shown)
    text += each.contact.firstName + (each.isHost ? "+" : "") + (each.isDeleted ? "-" : "") + " ";
  EXPECT_EQ(text, "Guest Zoe+ Ted- Ann+ ben+ ");
}

TEST(DetailsPeople, NobodyIsGoneBeforeThePeopleWereRead) {
  // Ann is missing from the contacts, but while they are loading that proves nothing.
  const auto shown = DetailsPeople::roster({speaking("Ann")}, {}, {.status = ContactStatus::Loading});
  ASSERT_EQ(shown.size(), 1u);
  EXPECT_FALSE(shown[0].isDeleted);
}

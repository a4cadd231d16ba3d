/*
 * Checks engineOutcome by parsing sample answers of the engine and comparing what toWire makes of
 * them with the expected JSON. The table covers the statuses and an error object; the lines after
 * it cover reads, whose data must pass through unaltered.
 */
#include "app/state/editor_actions/engine_tool_actions.h"

#include <gtest/gtest.h>

#include "testing/print_text.h"

namespace {

/// What the engine's tools answer, and what the assistant's service gets of it.
TEST(EngineToolOutcomes, GoOverTheWireInOneForm) {
  // In the second row, staged edits without any group end as nothing to do.
  const struct {
    const char* answer;
    const char* wire;
  } outcomes[] = {
      {R"({"status":"applied","staged":true,"group_ids":[17,"18"],"description":"Cut.","success":"?","more":1})",
       R"({"more":1,"status":"applied","success":true,"group_id":"17","group_ids":["17","18"],"unit_ids":[],
           "staged":true,"description":"Cut."})"},
      {R"({"status":"applied","staged":true})",
       R"({"status":"nothing_to_do","success":false,"reason":"Nothing was staged"})"},
      {R"({"status":"applied","unit_ids":[3]})",
       R"({"status":"applied","success":true,"group_id":null,"group_ids":[],"unit_ids":["3"],"staged":false,
           "description":""})"},
      {R"({"status":"applied"})",
       R"({"status":"nothing_to_do","success":false,"reason":"Nothing was changed"})"},
      {R"({"status":"blocked"})", R"({"status":"blocked","success":false,"reason":"The engine declined"})"},
      {R"({"status":"cancelled","left_staged":true,"group_ids":["5"]})",
       R"({"status":"cancelled","success":false,"group_id":"5","group_ids":["5"],"left_staged":true})"},
      {R"({"status":"failed","group_ids":["5"]})",
       R"({"status":"failed","success":false,"group_id":"5","group_ids":["5"],"left_staged":true,
           "message":"The tool failed"})"},
      {R"({"error":{"kind":"stale_revision"}})",
       R"({"error":{"kind":"stale_revision"},"status":"failed","success":false,
           "message":"The editor refused the command."})"},
  };
  // The expected text is parsed and written again, so its spaces and line breaks don't count.
  for (const auto& [answer, wire] : outcomes)
    EXPECT_EQ(toJsonText(engineOutcome({Json::parse(answer)}).toWire()), toJsonText(Json::parse(wire)));

  // The status is a number and the description belongs to the data, so neither may be taken for an
  // outcome.
  const Json read = {{"status", 5}, {"description", "of a read"}};
  EXPECT_EQ(engineOutcome({read}, true).toWire(), read);
  // An error beside the result makes even a read fail.
  EXPECT_EQ(engineOutcome({read, "no such word"}, true).toWire()["message"], "no such word");
}

}  // namespace

#include <gtest/gtest.h>

#include "backend/identity/identity_service.h"
#include "backend/identity/website_service.h"
#include "backend/server/backend_server.h"
#include "core/wire/account_messages.h"
#include "testing/temporary_folder.h"

TEST(WebPages, HelpWhoeverDoesNotKnowHowToGoOn) {
  const TemporaryFolder folder;
  BackendServer server(folder.path(), 0, [](BackendContext& context) {
    std::vector<std::unique_ptr<BackendService>> services;
    services.push_back(std::make_unique<IdentityService>(context));
    services.push_back(std::make_unique<WebsiteService>(context));
    return services;
  });
  httplib::Client browser("127.0.0.1", server.port());
  const auto says = [&](const std::string& page, const char* text) {
    const auto answer = browser.Get(page);
    return answer && answer->status == 200 && answer->body.find(text) != std::string::npos;
  };
  const std::string signIn = "/authorize?response_type=code&redirect_uri=" +
                             httplib::detail::encode_query_param(signInRedirectUrl().toStdString());
  EXPECT_TRUE(says(signIn, "./run --new-password"));
  EXPECT_FALSE(says(signIn + "&screen_hint=signup", "./run --new-password"));
  for (const char* text :
       {"<li>Drop an audio or video file", "Two recordings become one", "intro", "subtitles"})
    EXPECT_TRUE(says("/user-guide", text)) << text;
  EXPECT_FALSE(says("/user-guide", "The house"));
}

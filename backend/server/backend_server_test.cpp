#include "backend/server/backend_server.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

namespace {

struct OneUser : TokenVerifier {
  std::optional<Caller> verify(const QString& token) const override {
    return token == "good" ? std::optional(Caller{"ada", {}}) : std::nullopt;
  }
};

struct WhoAmI : BackendService {
  explicit WhoAmI(BackendContext& context) : context(context) {}
  void addRoutes(httplib::Server& server) override {
    server.Get("/who", [this](const httplib::Request& request, httplib::Response& response) {
      if (const auto caller = context.authorize(request, response))
        response.set_content(caller->userId.toStdString(), "text/plain");
    });
  }
  BackendContext& context;
};

}  // namespace

TEST(BackendServer, AnswersOnlyWhoHasAValidTokenAndEndsInOrder) {
  TemporaryFolder folder;
  BackendServer server(folder.path("data"), 0, [](BackendContext& context) {
    context.tokens = std::make_shared<OneUser>();
    std::vector<std::unique_ptr<BackendService>> services;
    services.push_back(std::make_unique<WhoAmI>(context));
    return services;
  });
  httplib::Client client("127.0.0.1", server.port());
  EXPECT_EQ(client.Get("/health")->status, 200);
  for (const auto& [header, status] : {std::pair{"Bearer good", 200}, {"Bearer bad", 401}, {"good", 401}})
    EXPECT_EQ(client.Get("/who", {{"Authorization", header}})->status, status) << header;
  EXPECT_THROW(BackendServer(folder.path("other"), server.port(),
                             [](auto&) { return std::vector<std::unique_ptr<BackendService>>(); }),
               BackendStartError);
  server.stop();
  EXPECT_FALSE(client.Get("/health"));
}

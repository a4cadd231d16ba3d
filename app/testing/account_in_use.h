#pragma once

#include "app/services/engine/audio_output_service.h"
#include "app/state/holders/account_holders.h"
#include "app/testing/scripted_transfers.h"
#include "app/testing/test_session.h"
#include "app/testing/two_outputs.h"

/// The state holders of an account whose rows the test writes.
struct AccountInUse {
  ScriptedCloud cloud;
  TestSession session;
  std::shared_ptr<NavigationCubit> navigation = std::make_shared<NavigationCubit>();
  std::shared_ptr<DetailPaneCubit> detailPane = std::make_shared<DetailPaneCubit>();
  std::shared_ptr<TwoOutputs> outputs = std::make_shared<TwoOutputs>();
  std::shared_ptr<AudioSettingsCubit> audio =
      std::make_shared<AudioSettingsCubit>(outputs, std::make_shared<AudioOutputStore>(session.preferences));
  std::unique_ptr<AccountHolders> account;

  explicit AccountInUse(
      std::shared_ptr<LocalAudioNormalizer> normalizer = std::make_shared<NoAudioNormalizer>())
      : session(transfersWith(cloud, std::move(normalizer))) {
    session.signIn("ann");
    account = std::make_unique<AccountHolders>(
        AccountHolders::Window{.session = session.cubit,
                               .navigation = navigation,
                               .detailPane = detailPane,
                               .audioSettings = audio,
                               .theme = std::make_shared<ThemeCubit>(session.preferences)},
        session.auth, session.preferences,
        RecordingCubit::Services{
            .auth = session.auth,
            .analytics = session.analytics,
            .maintenance = session.maintenance,
            .preferences = session.preferences,
            .clock = SystemClock::instance(),
            .files = RecordingCubit::defaultServices(session.auth, session.preferences).files});
  }
};

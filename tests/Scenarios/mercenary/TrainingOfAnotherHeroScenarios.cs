using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class TrainingOfAnotherHeroScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void What_a_hero_has_trained_is_kept_though_its_save_failed_and_another_hero_goes_on(bool changesHero)
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining().StartTraining();
        player.TrainUntil(() => player.MercenaryData.a_iMiniGameScore > 300);
        player.Back();
        int score = player.MercenaryData.a_iMiniGameScore;
        scenario.Switches.Fail(KQ_API.kq_save_mini_game, Fault.Refused, 2);
        player.Tap("close");
        player.Answer("text_key_error_connect", "text_key_ui_ignore").LoadAgain();
        player.GoTo(KQ_ResMGR.CharacterScene).SignIn();
        if (changesHero)
            player.StartAndReturn("saber");

        player = scenario.Restart(player).SignIn();
        Assert.Equal(score, player.Account.GetCharDB(0)!.a_vMercenaryData.a_iMiniGameScore);
    }
}

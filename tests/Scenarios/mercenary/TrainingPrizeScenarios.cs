using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class TrainingPrizeScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_training_is_paid_once_though_the_answers_to_its_save_and_its_clear_are_lost()
    {
        var player = scenario.StartInTown().RegisterAsMercenary().OpenTraining();
        scenario.Advance(TimeSpan.FromSeconds(60));
        (player.MercenaryData.a_iMiniGameScore, player.MercenaryData.a_fMiniGamePlayTime) = (20_000, 60);
        player.Ask(() => KQ_ResMGR.a_inst.a_bMainGame = true);
        player.LoseAnswer(scenario.Switches, KQ_API.kq_save_mini_game, () => player.Tap("close")).LoadAgain();
        player.OpenTraining().WaitFor(() => player.CanTap("claim") && !player.Account.m_bAPIProcess);
        player.LoseAnswer(scenario.Switches, KQ_API.kq_mini_game_clear, () => player.Tap("claim")).LoadAgain();

        scenario.Advance(TimeSpan.FromSeconds(10));
        player.OpenTraining().Pass(1);
        if (player.CanTap("claim"))
        {
            player.Tap("claim");
            player.WaitForText("Training reward");
        }

        Assert.Equal(1, scenario.InService(service => service.Db.Scalar<int>($"SELECT clears FROM mercenary")));
    }
}

using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class DailyMenuScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_list_that_stands_open_stays_open_though_the_purse_changes()
    {
        var player = scenario.StartInTown(level: 9, prepare: (_, ledger) => ledger.Charge(adv_point, 5))
            .OpenContent("daily", "day_dungeon_prepare_popup").CloseHelp("daily.html");
        player.WaitAndTap("dailyElements");
        player.WaitAndTap("ice");
        player.WaitAndTap("dailyElements");
        player.WaitFor(() => player.CanTap("fire"));
        long held = player.Account.GetResources(adv_point);

        // One progress point comes back.
        scenario.Advance(TimeSpan.FromMinutes(6));
        player.WaitFor(() => player.Account.GetResources(adv_point) != held, 3000);
        player.Pass(0.5f);
        Assert.NotNull(player.Seek("fire"));
    }
}

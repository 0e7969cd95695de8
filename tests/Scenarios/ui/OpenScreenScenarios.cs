using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Whatever changes behind a screen that stands open, it shows what a fresh one would.</summary>
public sealed class OpenScreenScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public static TheoryData<string> Menus =>
    [
        KQ_Constant.m_strSceneTown, .. Directory.GetFiles(Path.Combine(Repository.Root, "content", "scenes"), "ui_*.xml")
            .Where(file => File.ReadAllText(file).Contains("base=\"menu\"")).Select(file => Path.GetFileNameWithoutExtension(file)).Order(),
    ];

    public void Dispose() => scenario.Dispose();

    [Theory]
    [MemberData(nameof(Menus))]
    public void A_menu_that_stands_open_shows_what_a_fresh_one_would(string menu)
    {
        var player = scenario.StartHero(level: 40);

        // The first visit may open a page of help.
        Visit(player, menu);
        var faults = new List<string>();
        foreach (var (what, change) in Changes)
        {
            Visit(player, menu);
            change(player);
            player.Idle().Pass(2);
            var open = ScreenState.Of(player);
            Visit(player, menu);
            string difference = open.Differences(ScreenState.Of(player));
            if (difference != "")
                faults.Add($"After {what}:\n{difference}");
        }

        Assert.True(faults.Count == 0, string.Join("\n\n", faults));
    }

    private (string What, Action<Player> Change)[] Changes =>
    [
        ("a reload", player => Reload(player, (hero, ledger) =>
        {
            ledger.Pay(KQ_ResourceType.gold, 12_345);
            ledger.Pay(KQ_ResourceType.odin, 678);
            ledger.Grant(hero, Items.Make(hero.Record.a_vITEMs[0].a_vItemData!, KQ_ItemGradeType.normal));
        })),
        ("a turn of the hour", _ => scenario.Advance(TimeSpan.FromHours(1))),
        ("a turn of the day", _ => scenario.Advance(TimeSpan.FromDays(1))),
    ];

    private void Reload(Player player, Action<Hero, Ledger> change)
    {
        long account = player.Account.a_lSerialNO;
        scenario.InService(service =>
        {
            var hero = Hero.Current(service, account)!;
            change(hero, new Ledger(service, account, "scenario"));
            hero.Save();
        });
        player.Ask(() => player.Account.Start(player.Account.Load(null)));
    }

    private static void Visit(Player player, string menu)
    {
        player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        if (menu != KQ_Constant.m_strSceneTown)
            player.GoTo(menu);
        player.Idle().Pass(3);
    }
}

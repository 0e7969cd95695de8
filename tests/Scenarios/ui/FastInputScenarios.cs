using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Checks that quick key presses reach only the window that the player has opened.</summary>
public sealed class FastInputScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void Enter_on_the_world_map_opens_a_stage_and_starts_it(int keysPerSecond)
    {
        var ada = Begin(60);
        ada.GoTo(KQ_Constant.m_strSceneStage).Wait(2);
        Strike(ada, Key.Enter, keysPerSecond, () =>
            KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI
        );
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void At_most_four_presses_lead_from_the_captain_into_an_adventure(string key) =>
        Assert.InRange(CountPressesToFight(KQ_ContentsMoveNPCType.adventure, key), 1, 4);

    /// <summary>A dungeon shows a help page first, and the player has two choices to make.</summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void At_most_eight_presses_lead_into_the_daily_dungeon(string key) =>
        Assert.InRange(CountPressesToFight(KQ_ContentsMoveNPCType.dayli, key), 1, 8);

    [Fact]
    public void Repeated_Enter_presses_lead_from_one_fight_into_the_next()
    {
        var ada = Begin(60).EnterStage(StageIds.Adventure);
        long pointsBefore = ada.Account.a_lAdventurePoint;
        ada.Stage.Start(ada.Stage.ExitMission(null, null));

        new Hand(ada, "Enter").PressRepeatedly(pace: 3, seconds: 20, until: HasPaidForNextFight);

        Assert.True(HasPaidForNextFight());

        bool HasPaidForNextFight() => ada.Account.a_lAdventurePoint < pointsBefore;
    }

    [Fact]
    public void Escape_closes_the_mail_that_was_opened_by_a_click()
    {
        var ada = Begin(30);
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        ada.Wait(1);
        ada.Tap("mail");
        ada.WaitFor(() => ada.CanTap("collectAll"));
        Strike(ada, Key.Escape, 3, () => ada.Find("collectAll") == null);
    }

    [Fact]
    public void Enter_starts_the_next_stage_after_a_victory()
    {
        var ada = Begin(60);
        ada.EnterStage(StageIds.Intro).Fight().Wait(2);
        ada.Press(Key.Enter);
        ada.RunTo(KQ_Constant.m_strSceneStage).WaitFor(() => ada.CanTap("Start"));
        Strike(ada, Key.Enter, 2, () => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI);
    }

    [Fact]
    public void Escape_closes_the_advertisement_in_town()
    {
        var ada = scenario.StartHero(level: 10);
        ada.RequireReactionTime();
        ada.WaitFor(() => ada.Town.a_vADScreenCTRL.Exists(), Player.FramesToAScene);
        Strike(ada, Key.Escape, 3, () => !ada.Town.a_vADScreenCTRL.Exists());
    }

    [Fact]
    public void Arrows_steer_the_hero_again_once_a_window_has_been_closed()
    {
        var ada = Begin(60);
        for (int window = 0; window < 2; window++)
        {
            ada.Press(Key.L);
            ada.Wait(1.5f);
            ada.Press(Key.Tab);
            ada.Wait(0.3f);
            ada.Press(Key.Escape);
            ada.Wait(1);
        }

        var hero = ada.Town.a_vMainChar!;
        var from = hero.Owner.Position;
        ada.Feed.KeyDown(Key.Left);
        ada.Wait(1);
        Assert.True(Vector3.Distance(from, hero.Owner.Position) > 1, "The arrows move the focus frame");
    }

    [Fact]
    public void Letters_typed_outside_the_chat_buy_nothing()
    {
        var ada = Begin(30);
        long gold = ada.Account.a_lGold;
        foreach (var (key, letter) in new[] { (Key.O, "o"), (Key.K, "k"), (Key.Enter, "") })
        {
            ada.Feed.Type(letter);
            ada.Press(key);
            ada.Wait(0.15f);
        }

        ada.Wait(3);
        Assert.Equal(gold, ada.Account.a_lGold);
    }

    /// <summary>Walks to somebody in town who offers fights, and counts the presses until a fight begins.</summary>
    private int CountPressesToFight(KQ_ContentsMoveNPCType keeper, string key)
    {
        var ada = Begin(30);
        ada.Town.MoveToNPC(keeper);
        ada.WaitFor(() => HasLoaded() && HasOpenedMenu(), Player.FramesToAScene);

        int presses = 0;
        for (; presses < 30 && !ada.Ask(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI); presses++)
        {
            new Hand(ada, key).Press();
            ada.Wait(0.7f);
            ada.WaitFor(HasLoaded, Player.FramesToAScene);
        }

        return presses;

        bool HasOpenedMenu() => Scenes.Current == KQ_Constant.m_strSceneStage || ada.FrontPopup != null;

        static bool HasLoaded() => !KQ_ResMGR.a_inst.a_bIsSwitching;
    }

    private Player Begin(int level)
    {
        var ada = scenario.StartInTown("Ada", level);
        ada.Wait(1);
        ada.RequireReactionTime();
        return ada;
    }

    private static void Strike(Player player, Key key, int keysPerSecond, Func<bool> isHeard)
    {
        for (int strike = 0; strike < 2 * keysPerSecond + 2; strike++)
        {
            player.Press(key);
            player.Step(60 / keysPerSecond - 2);
            if (player.Ask(isHeard))
                return;
        }

        player.Fail($"{2 * keysPerSecond + 2} strokes of {key} went unheard");
    }
}

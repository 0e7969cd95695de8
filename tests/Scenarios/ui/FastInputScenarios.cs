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
        ada.GoTo(KQ_Constant.m_strSceneStage).Pass(2);
        Strike(ada, Key.Enter, keysPerSecond, () =>
            KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI
        );
    }

    [Theory]
    [InlineData("Enter", 3)]
    [InlineData("Enter", 5)]
    [InlineData("PadSouth", 4)]
    public void Faster_presses_on_the_world_map_start_a_stage_only_after_a_pause(string way, float pace)
    {
        var ada = Begin(60);
        ada.GoTo(KQ_Constant.m_strSceneStage).Pass(2);
        long had = ada.Account.a_lAdventurePoint;
        var hand = new Hand(ada, way);
        hand.StrikeOn(pace, 6);
        Assert.Equal((true, had), (ada.CanTap("start"), ada.Account.a_lAdventurePoint));

        ada.Pass(1.1f);
        hand.Press();
        ada.WaitFor(() => ada.Account.a_lAdventurePoint < had);
    }

    /// <summary>The hero fights automatically, and the player only presses Enter.</summary>
    [Fact]
    public void Enter_presses_without_a_pause_start_only_one_stage()
    {
        var ada = Begin(60);
        ada.EnterStage(10200);
        var hand = new Hand(ada, "Enter");
        Assert.True(WinAndPressOn() > 0);
        hand.StrikeOn(2, 10, () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI);
        Assert.Equal((0, true), (WinAndPressOn(), ada.CanTap("start")));

        // Returns how many adventure points the next stage has cost.
        long WinAndPressOn()
        {
            long had = ada.Account.a_lAdventurePoint;
            hand.StrikeOn(2, 3);
            ada.Stage.Start(ada.Stage.ExitMission(null, null));
            hand.StrikeOn(2, 20, () => ada.Account.a_lAdventurePoint < had);
            return had - ada.Account.a_lAdventurePoint;
        }
    }

    [Fact]
    public void Escape_closes_the_mail_that_was_opened_by_a_click()
    {
        var ada = Begin(30);
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        ada.Pass(1);
        ada.Tap("mail");
        ada.WaitFor(() => ada.CanTap("collectAll"));
        Strike(ada, Key.Escape, 3, () => ada.Seek("collectAll") == null);
    }

    [Fact]
    public void Enter_starts_the_next_stage_after_a_victory()
    {
        var ada = Begin(60);
        ada.EnterStage(10100).Fight().Pass(2);
        ada.Press(Key.Enter);
        ada.RunTo(KQ_Constant.m_strSceneStage).WaitFor(() => ada.CanTap("Start"));
        Strike(ada, Key.Enter, 2, () => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI);
    }

    [Fact]
    public void Escape_closes_the_advertisement_in_town()
    {
        var ada = scenario.StartHero(level: 10);
        ada.Feed.ReactionSeconds = 0.35f;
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
            ada.Pass(1.5f);
            ada.Press(Key.Tab);
            ada.Pass(0.3f);
            ada.Press(Key.Escape);
            ada.Pass(1);
        }

        var hero = ada.Town.a_vMainChar!;
        var from = hero.Owner.Position;
        ada.Feed.KeyDown(Key.Left);
        ada.Pass(1);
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
            ada.Pass(0.15f);
        }

        ada.Pass(3);
        Assert.Equal(gold, ada.Account.a_lGold);
    }

    private Player Begin(int level)
    {
        var ada = scenario.StartInTown("Ada", level);
        ada.Pass(1);
        ada.Feed.ReactionSeconds = 0.35f;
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

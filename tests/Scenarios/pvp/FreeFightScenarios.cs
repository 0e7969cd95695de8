using Orvane.Service;
using static Orvane.Game.KQ_FreeFightResuitItemCtrl;

namespace Orvane.Scenarios;

public sealed class FreeFightScenarios : MeleeCourt
{
    [Fact]
    public void A_single_player_fights_a_shadow_and_can_win_a_card_the_crown_and_a_reward()
    {
        Scenario.AdvanceTo(10, 29);
        var ada = Enter(FreeFight, "Ada", tickets: 1);
        Until(ada, () => Own(ada).a_iHP < Own(ada).a_iMaxHP, 30);
        Assert.Equal(0, Bot(ada).a_iFreeFightPoint);
        Shield(ada);
        ada.Picture("ready");

        Scenario.AdvanceTo(10, 30);
        Kill(ada);
        Assert.Equal(155, Own(ada).a_iFreeFightPoint);
        Kill(ada);
        Assert.True(ada.Find("barE").Exists() && !ada.Find("barF").Exists());
        Assert.Equal(("15 / 1,200", "+155", "Best 2"), (ada.TextOf("points"), ada.TextOf("gain"), ada.TextOf("best")));
        ada.Picture("kill");

        Scenario.AdvanceTo(10, 31);
        Scenario.Advance(TimeSpan.FromSeconds(15));
        ada.WaitForText("Next card in 15s");
        ada.Picture("notice");
        ada.WaitFor(() => ada.CanTap("bet") && ada.Shows("Draw for"));
        Array.ForEach([Key.PadSouth, Key.Enter], key => ada.Press(key));
        ada.Wait(0.5f);
        Assert.True(ada.Shows("Entries: 0"), "A fighter who dodges has bet");
        ada.Press(Key.PadSelect);
        ada.WaitForText("Entries: 1");
        ada.Picture("betting");
        ada.Tap("bet");
        ada.WaitForText("You've already entered this draw.");
        Scenario.Advance(TimeSpan.FromSeconds(11));
        ada.WaitForText("Ada gets the buff");
        Assert.True(!ada.CanTap("bet") && Own(ada).a_vBuffCMD.GetBuffIDList() is [> 100 and < 106]);
        ada.Picture("card");

        Scenario.AdvanceTo(10, 32);
        Scenario.Advance(TimeSpan.FromSeconds(45));
        Until(ada, () => ada.CanTap("bet"));
        Assert.True(ada.TextOf("tickets") == "0" && ada.Hides("text_key_ui_betting_error_notice_01"));
        Scenario.AdvanceTo(10, 34);
        Until(ada, () => Own(ada).a_vBuffCMD.ContainsKey(106));
        Kill(ada);
        Assert.Equal(315 + 7 + 233, Own(ada).a_iFreeFightPoint);
        ada.Picture("king");

        Until(ada, () => !Bot(ada).IsDie());
        foreach (bool pays in (bool[])[true, false])
        {
            Strike(Bot(ada), Own(ada), Own(ada).a_iMaxHP);
            Until(ada, () => ada.Stage.a_vRevivalUI.Exists());
            ada.Wait(1.6f);
            ada.Picture($"fallen_{pays}");
            if (pays)
                ada.WaitAndTap("revive");
            Until(ada, () => !Own(ada).IsDie() && ada.CanTap("pause"));
            Assert.Equal(pays ? 3 : 0, Own(ada).a_iContinuityKILL);
        }

        ada.Back();
        ada.WaitForText("Standings");
        ada.Picture("standings");
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Time's up!");
        ada.Picture("over");
        ada.WaitForText("Free Fight result");
        Assert.True(ada.Shows("?"));
        Until(ada, () => !ada.Shows("?"));
        ada.Back();
        ada.Picture("final");
        ada.Tap("claim");
        AwaitTown(ada);
        Assert.Equal(
            (1, 400),
            (ada.Account.a_lFreeFightBuffTicket, ada.Account.GetCharacterDB()!.a_vMercenaryData.a_iMeleePoint)
        );
        ada.AssertInSync();
    }

    [Fact]
    public void A_revival_is_paid_for_even_if_the_player_has_left_before_the_request_is_sent()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists());
        Strike(Bot(ada), Own(ada), Own(ada).a_iMaxHP);
        Until(ada, () => ada.Stage.a_vRevivalUI.Exists());
        var (before, paying) = (ada.Account.a_lOdin, ada.Account.DoAPI_CHARACTER_REVIVAL(FreeFight));
        ada.GoTo(KQ_Constant.m_strSceneTown);
        ada.Account.Start(paying);
        ada.Wait(2);

        Assert.True(ada.Account.a_lOdin < before);
        ada.AssertInSync();
    }

    [Fact]
    public void A_hit_cancels_the_countdown_for_leaving_and_a_distant_shadow_does_not_attack()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists());
        AskForTheWayHome();
        ada.Picture("leaving");
        Strike(Bot(ada), Own(ada), 1);
        ada.WaitForText("You were hit");
        ada.Picture("hit");

        Until(ada, () => ada.CanTap("pause"));
        Own(ada)
            .ResetPOS(Bot(ada).Owner.Position with { X = -Bot(ada).Owner.Position.X, Z = -Bot(ada).Owner.Position.Z });
        AskForTheWayHome();
        AwaitTown(ada);

        void AskForTheWayHome()
        {
            ada.Back();
            ada.WaitAndTap("exit");
            ada.WaitForText("won't get a reward for this round");
            ada.Tap(
                ada.Widget("popup_msgbox")
                    .FindAll<Label>()
                    .First(label => label.PlainText == "Quit")
                    .Owner.FindAbove<Button>()!
                    .Owner
            );
            ada.WaitForText("A hit cancels the countdown");
        }
    }

    /// <summary>The same keys and gamepad buttons have the opposite meaning in the revive window.</summary>
    [Theory]
    [InlineData(Key.Enter, Key.Escape)]
    [InlineData(Key.PadSelect, Key.PadStart)]
    public void The_revive_window_opens_behind_a_window_that_is_already_open(Key yes, Key no)
    {
        Scenario.AdvanceTo(10, 30);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists() && ada.CanTap("pause"));
        ada.RequireReactionTime();
        long odin = ada.Account.a_lOdin;
        ada.Wait(0.5f);
        ada.Press(no);
        ada.Wait(0.5f);
        Strike(Bot(ada), Own(ada), Own(ada).a_iMaxHP);
        ada.Wait(2);
        ada.Picture($"standings {yes}", afterSeconds: 0);
        Assert.Equal((true, false), (ada.CanTap("resume"), ada.CanTap("revive")));
        ada.Press(no);
        ada.Wait(0.5f);
        Assert.Equal((false, true), (ada.CanTap("resume"), ada.CanTap("revive")));

        Until(ada, () => !Own(ada).IsDie() && ada.CanTap("pause"));
        ada.Press(no);
        ada.Wait(0.5f);
        ada.Tap("exit");
        ada.WaitForText("won't get a reward for this round");
        Strike(Bot(ada), Own(ada), Own(ada).a_iMaxHP);
        ada.Wait(2);
        ada.Picture($"asked {yes}", afterSeconds: 0);
        ada.Press(yes);
        AwaitTown(ada);
        Assert.Equal(odin, ada.Account.a_lOdin);
    }

    [Theory]
    [InlineData("mouse", 3)]
    [InlineData("touch", 4)]
    [InlineData("Space", 3)]
    [InlineData("PadSouth", 2)]
    public void Repeated_presses_while_the_hero_dies_neither_pay_for_a_revival_nor_ask_to_leave(string way, float pace)
    {
        Scenario.AdvanceTo(10, 30);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists() && ada.CanTap("dodge"));
        ada.RequireReactionTime();
        var (odin, hand) = (
            ada.Account.a_lOdin,
            new Hand(ada, way, ada.Widget("dodge").Get<Widget>()!.ScreenBounds.Centre)
        );
        hand.PressRepeatedly(pace, 1);
        Strike(Bot(ada), Own(ada), Own(ada).a_iMaxHP);
        hand.PressRepeatedly(pace, 3.5f);

        Assert.Equal(
            (true, odin, false),
            (ada.CanTap("revive"), ada.Account.a_lOdin, ada.Shows("won't get a reward for this round"))
        );
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_player_who_reconnects_just_before_the_end_sees_everyone_in_the_final_standings(bool isCutAgain)
    {
        Scenario.AdvanceTo(10, 38);
        var (ada, bo) = (Enter(FreeFight, "Ada"), Enter(FreeFight, "Bo", slot: 1));
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 4);
        Strike(Own(bo), Bot(bo), Bot(bo).a_iMaxHP);
        Until(ada, () => Sees(ada, bo)!.a_iFreeFightPoint > 0);
        Cut();
        Until(ada, () => !Sees(ada, bo).Exists());
        if (isCutAgain)
            Cut();
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.Picture($"cut_{isCutAgain}");
        Assert.Superset(
            new HashSet<string> { "Ada", "Bo", "Shadow of Bo", $"{Own(bo).a_iFreeFightPoint}" },
            ada.Texts.ToHashSet()
        );

        void Cut() => Scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
    }

    [Fact]
    public void The_final_standings_include_players_whose_client_has_already_left_the_room()
    {
        Scenario.AdvanceTo(10, 38);
        var (ada, bo) = (Enter(FreeFight, "Ada"), Enter(FreeFight, "Bo", slot: 1));
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 4);
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Time's up!");
        var leave = new CS_LEAVE_ACK { lUserID = bo.Account.a_lSerialNO };
        ada.Ask(() =>
        {
            ada.Stage.OnCS_LEAVE_ACK(null!, leave);
            return true;
        });
        ada.WaitForText("Free Fight result");
        Assert.Superset(new HashSet<string> { "Ada", "Bo", "Shadow of Ada", "Shadow of Bo" }, ada.Texts.ToHashSet());
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_final_standings_stay_open_for_a_player_who_was_away_at_the_end(bool asleep)
    {
        Scenario.AdvanceTo(10, 38);
        var ada = Enter(FreeFight, "Ada");
        if (asleep)
            ada.Client.SetPaused(true);
        else
            Scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        Scenario.AdvanceTo(10, 40);
        ada.Client.SetPaused(false);
        ada.WaitForText("Free Fight result");
        ada.Wait(5);
        Assert.True(ada.CanTap("claim"));
    }

    [Fact]
    public void The_reward_goes_to_the_hero_who_fought_even_if_another_is_selected_meanwhile()
    {
        Scenario.AdvanceTo(10, 31);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists(), 60);
        Kill(ada);
        Kill(ada);

        var (account, fighter) = (ada.Account.a_lSerialNO, ada.Account.GetCharacterDB()!.a_lSerialNO);
        Scenario.Kill(ada);
        Scenario.InService(service => Characters.SelectHero(Veterans.CreateHero(service, account, 5, slot: 1)));
        Scenario.AdvanceTo(10, 40);
        Assert.Equal(
            fighter,
            Scenario.InService(service => service.Db.QueryScalar<long>($"SELECT character FROM melee_award"))
        );
    }

    [Fact]
    public void Two_clients_show_the_same_scores_and_leaving_early_earns_nothing()
    {
        Scenario.AdvanceTo(10, 32);
        var ada = Enter(FreeFight, "Ada");
        ada.Fight(() => Own(ada).a_iFreeFightPoint > 0, 20);
        var bo = Enter(FreeFight, "Bo", slot: 1);
        bo.Fight(() => bo.Stage.a_vDicCHARs.Values.Count(one => one.a_iFreeFightPoint > 20) == 4, 40);
        bo.Picture("four");
        AssertAgree();

        Scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        long former = Bot(bo).m_lUnitID;
        Until(ada, () => !Sees(ada, former).Exists() && ada.Stage.a_vDicCHARs.Count == 4);
        AssertAgree();

        foreach (var player in (Player[])[ada, bo])
        {
            Own(player).a_vCharacterDB!.a_eAutoType = KQ_AutoPlayType.none;
            Shield(player);
            Until(player, () => player.CanTap("pause") && !Bot(player).IsDie());
            Strike(Own(player), Bot(player), 1, rate: 30);
            Strike(Own(player), Bot(player), 1, rate: 30);
        }

        Until(bo, () => Own(bo).a_iFreeFightPoint >= 300 && bo.CanTap("pause") && !Own(bo).IsDie());
        bo.Back();
        bo.WaitAndTap("exit");
        bo.WaitForText("won't get a reward for this round");
        bo.Tap(
            bo.Widget("popup_msgbox")
                .FindAll<Label>()
                .First(label => label.PlainText == "Quit")
                .Owner.FindAbove<Button>()!
                .Owner
        );
        AwaitTown(bo);
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 2);

        // Move the clock to the middle of a later round.
        Scenario.Advance(TimeSpan.FromHours(3));
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");
        AwaitTown(ada);
        Assert.Equal((true, 0), (MeleePoints(ada) >= 400, MeleePoints(bo)));

        int MeleePoints(Player player)
        {
            long account = player.Account.a_lSerialNO;
            return Scenario.InService(service =>
                Service.MercenaryRecord.Load(Service.Hero.FindCurrent(service, account)!).MeleePoints
            );
        }

        void AssertAgree()
        {
            int frames = 0;
            Until(ada, () => (Scores(ada) == Scores(bo) && bo.Stage.a_vDicCHARs.Count == 4) || ++frames > 300);
            Assert.Equal(Scores(ada), Scores(bo));
        }

        static string Scores(Player viewer) =>
            string.Join(
                ' ',
                viewer
                    .Stage.a_vDicCHARs.Values.OrderBy(one => one.m_lUnitID)
                    .Select(one => $"{one.m_strNickName}:{one.a_iFreeFightPoint}/{one.a_iKILL}/{one.a_iContinuityKILL}")
            );
    }

    [Fact]
    public void Maintenance_announced_in_a_free_fight_restarts_the_game_when_it_is_over()
    {
        Scenario.AdvanceTo(10, 38);
        var ada = Enter(FreeFight, "Ada");
        Scenario.Service.RoomServer.AnnounceMaintenance();
        ada.WaitForText("will restart when this stage ends");
        Scenario.AdvanceTo(10, 40);
        ada.WaitForText("Free Fight result");
        ada.WaitAndTap("claim");
        ada.RunTo(KQ_ResMGR.StartScene);
    }

    /// <summary>Bo is in the lead.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Players_who_are_away_at_the_end_see_the_same_places_and_kills_as_the_others(bool isLeaderAway)
    {
        Scenario.AdvanceTo(10, 38);
        var (ada, bo) = (Enter(FreeFight, "Ada"), Enter(FreeFight, "Bo", slot: 1));
        var (absent, stayer) = isLeaderAway ? (bo, ada) : (ada, bo);
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 4);
        Strike(Own(bo), Bot(bo), Bot(bo).a_iMaxHP);
        Until(ada, () => Sees(ada, bo)!.a_iKILL == 1);
        absent.Client.SetPaused(true);
        stayer.Wait(1);
        Scenario.AdvanceTo(10, 40);
        stayer.WaitForText("Free Fight result");
        absent.Client.SetPaused(false);
        absent.WaitForText("Free Fight result");
        absent.Picture($"leader_away_{isLeaderAway}");
        Assert.Equal(("2, 1", 1), ($"{ada.TextOf("own/place")}, {bo.TextOf("own/place")}", Sees(ada, bo)!.a_iKILL));
    }

    /// <summary>The room removes a player's character when the connection is lost.</summary>
    [Fact]
    public void A_player_disconnected_at_the_end_sees_the_same_fighters_as_the_others()
    {
        Scenario.AdvanceTo(10, 38);
        var (ada, bo) = (Enter(FreeFight, "Ada"), Enter(FreeFight, "Bo", slot: 1));
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 4);
        Scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        Until(ada, () => !Sees(ada, bo).Exists());
        Scenario.AdvanceTo(10, 40);
        foreach (var player in (Player[])[ada, bo])
            player.WaitForText("Free Fight result");
        bo.Picture("cut_off_at_the_end");
        Assert.Equal("Ada, Bo, Shadow of Ada; Ada, Bo, Shadow of Ada", $"{Board(ada)}; {Board(bo)}");

        static string Board(Player player) =>
            string.Join(
                ", ",
                player.Texts.Where(text => text is "Ada" or "Bo" || text.StartsWith("Shadow of")).Distinct().Order()
            );
    }

    [Fact]
    public void The_only_player_who_has_bet_gets_the_buff_card_even_if_disconnected()
    {
        Scenario.AdvanceTo(10, 30);
        var ada = Enter(FreeFight, "Ada", tickets: 1);
        Enter(FreeFight, "Bo", slot: 1, tickets: 1);
        Scenario.AdvanceTo(10, 31);
        Scenario.Advance(TimeSpan.FromSeconds(15));
        ada.WaitForText("Next card in 15s");
        ada.WaitAndTap("bet");
        ada.WaitForText("Entries: 1");
        Scenario.Rig(() => LocalRandom.Range(0, 3) == 1);
        Scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        Scenario.Advance(TimeSpan.FromSeconds(15));
        Until(ada, () => Own(ada).a_vBuffCMD.GetBuffIDList().Exists(id => id is > 100 and < 106));
    }

    [Fact]
    public void A_shadow_is_named_in_the_viewers_language_and_every_enemy_has_an_enemy_health_bar()
    {
        Scenario.AdvanceTo(10, 32);
        var (ada, bo) = (Enter(FreeFight, "Ada"), Enter(FreeFight, "Bo", slot: 1));
        Until(ada, () => ada.Stage.a_vDicCHARs.Count == 4);
        long shadow = Bot(bo).m_lUnitID;
        var before = Sees(ada, shadow);
        bo.Ask(() =>
        {
            Localization.Language = "한국어";
            bo.Stage.BotSendCC_ENTER(0);
            return true;
        });
        Until(ada, () => Sees(ada, shadow) is { } now && now != before);

        Assert.Equal("Shadow of Bo", Sees(ada, shadow)!.m_strNickName);
        Assert.Equal(
            ["Ada gauge_hp", "Bo gauge_enemy", "Shadow of Ada gauge_enemy", "Shadow of Bo gauge_enemy"],
            ada.Stage.a_vDicCHARs.Values.Select(one => $"{one.m_strNickName} {BarOf(one)}").Order()
        );

        static string BarOf(KQ_CharacterCtrl fighter) => fighter.a_vDynamicGaugeCtrl!.m_vLifeBar!.SpriteName!;
    }

    [Fact]
    public void The_standings_take_the_gamepad_focus_while_the_hero_can_still_move()
    {
        Scenario.AdvanceTo(10, 32);
        var ada = Enter(FreeFight, "Ada");
        ada.Press(Key.PadRight);
        List<string?> framed = [];
        foreach (var key in (Key[])[Key.PadStart, Key.PadLeft, Key.PadLeft, Key.PadSouth])
        {
            ada.Press(key);
            ada.Wait(0.6f);
            framed.Add(ada.FocusedControl?.Name);
            Assert.True(Runs(ada), $"The hero stands still behind {ada.FrontPopup}");
        }

        Assert.Equal(["resume", "settings", "exit", "confirm"], framed);
    }

    [Fact]
    public void Open_standings_update_during_the_fight()
    {
        Scenario.AdvanceTo(10, 32);
        var ada = Enter(FreeFight, "Ada");
        Until(ada, () => Bot(ada).Exists());
        Shield(ada);
        Strike(Bot(ada), Own(ada), 1000);
        ada.Press(Key.PadStart);
        ada.Wait(0.6f);
        ada.Press(Key.PadLeft);
        Assert.Equal(["Shadow of Ada 0 row", "Ada 0 row_on"], Rows());

        Kill(ada);
        ada.Picture("followed");
        Assert.Equal(["Ada 1 row_on", "Shadow of Ada 0 row"], Rows());
        Assert.Equal(("1", "settings"), (ada.TextOf("own/kills"), ada.FocusedControl?.Name));

        IEnumerable<string> Rows() =>
            ada
                .Stage.a_vFreeFightResultCtrl!.m_vPlayListGrid.Owner.Children.Select(row =>
                    row.Get<KQ_FreeFightResuitItemCtrl>()!
                )
                .Select(row =>
                    $"{TextOf(row, LabelKind.name)} {TextOf(row, LabelKind.accumulate_kill_value)} "
                    + $"{row.m_vBoard.SpriteName}"
                );

        static string TextOf(KQ_FreeFightResuitItemCtrl row, LabelKind kind) => row.GetLabel(kind)!.PlainText;
    }

    /// <summary>Returns true if both the gamepad stick and the letter keys control the hero.</summary>
    private static bool Runs(Player player)
    {
        player.Feed.Stick = Vector2.UnitY;
        player.Step(3);
        int ahead = player.Stage.a_vJoystickCtrl!.a_iDIR;
        player.Feed.Stick = default;
        player.Feed.KeyDown(Key.S);
        player.Step(3);
        int back = player.Stage.a_vJoystickCtrl.a_iDIR;
        player.Feed.KeyUp(Key.S);
        return (ahead, back) == (0, 8);
    }

    private static KQ_CharacterCtrl Bot(Player host) => host.Stage.GetBotChar(0)!;

    /// <summary>Makes all fighters invulnerable on this client, except to <see cref="MeleeCourt.Strike"/>.</summary>
    private static void Shield(Player viewer)
    {
        foreach (var fighter in viewer.Stage.a_vDicCHARs.Values)
        {
            fighter.EnableImmotal();
            fighter.m_vImmotalFX!.Get<KQ_TimerCtrl>()!.Enabled = false;
        }
    }

    private static void Kill(Player player)
    {
        Until(player, () => !Bot(player).IsDie());
        Strike(Own(player), Bot(player), Bot(player).a_iMaxHP);
        Until(player, () => Bot(player).IsDie());
    }
}

using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class BattlefieldScenarios : IDisposable
{
    private const int Easy = StageIds.Battlefield;
    private const int BossId = 10301;
    private const int Winner = 20403;
    private const string Menu = "battlefield_prepare_popup";

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_single_player_can_beat_the_battlefield_boss_and_collect_its_drops_in_town()
    {
        var ada = scenario.StartInTown("Ada", 23);
        ada.OpenContent("battlefield", Menu).CloseHelp("battlefield.html").WaitForText("Opens at 11:05");
        ada.Tap("invitesOn");
        Assert.False(KQ_ResMGR.a_inst.a_BattleFieldInviteOption);
        ada.Picture("closed");
        ada.Tap("lock2");
        ada.Agree("Unlocks after you clear");
        scenario.AdvanceTo(11, 5);
        ada.WaitFor(() => ada.CanTap("fieldEnter") && ada.Find("battlefield/open") != null);
        ada.Picture("open");
        Hold(ada).Enters(Easy, () => ada.Tap("fieldEnter"));
        var opened = scenario.Service.Now;
        ada.Picture("arrival", 0.6f);
        ada.Fight(() => Boss(ada)?.a_iHP < Boss(ada)?.a_iMaxHP * 0.49, 90).Picture("boss", 0);
        Assert.True(ada.Stage.a_vMainChar!.a_iMonsterKILL > 0);

        foreach (var (age, rate) in ((int, float)[])[(294, 2), (594, 5)])
        {
            // The client only learns the battlefield's age when it connects, so reconnect after moving the clock.
            scenario.Advance(opened.AddSeconds(age) - scenario.Service.Now);
            scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
            Hold(ada).WaitFor(() => ada.Stage.a_fDR == rate, 600, Player.FightFrame);
            ada.WaitForText("All damage");
            ada.Picture($"fury_{rate}", 0.9f);
        }

        scenario.Rig(() => LocalRandom.Range(0, 5) >= 0 && LocalRandom.Range(0, 10) == 0);
        Push(ada, 1);
        ada.WaitForText("Collect the boss's drops in town");
        ada.Picture("won", 0.6f);
        ada.WaitFor(() => ada.Find("popup_jackpot_ui") != null);
        ada.Picture("jackpot");
        ada.WaitFor(() => ada.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(fame) == 40);
        long held = ada.Account.GetResources(fame);
        ada.Stage.a_vMainChar!.SendCS_DEFEND_REQ(KQ_DefendAction.Damage, 0, BossId, 1_000_000, 0, null, null, 1, false);
        ada.WaitFor(() => ada.CanTap("revive"));
        ada.Picture("death_with_drops", 1);
        Assert.Null(ada.Stage.a_vResultUI!.Owner.Find<KQ_ItemCtrl>());
        ada.WaitFor(() => !ada.Stage.a_vMainChar!.IsDie() && ada.CanTap("pause"), 400, Player.FightFrame);
        ada.Back();
        ada.Picture("pause");
        ada.WaitAndTap("exit");
        ada.Picture("leaving");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 1000, Player.FightFrame);
        ada.SettleInTown().WaitAndTap("battlefieldRewards");
        ada.WaitFor(() => ada.CanTap("free"));
        ada.Picture("drops");
        ada.Tap("free");
        ada.Agree("Collect now?");
        ada.Agree("Drops collected.");
        ada.WaitFor(() => ada.Account.GetResources(fame) == held + 40);
        ada.AssertInSync();
        AssertHeard(
            ada,
            "The battlefield opens in",
            "The battlefield is open!",
            "The next boss appears in 1 minute.",
            "The Free Fight has begun",
            "The Free Fight is over"
        );
    }

    [Fact]
    public void A_boss_killed_shortly_before_the_end_is_announced_as_the_last_one()
    {
        scenario.AdvanceTo(11, 49);
        var ada = Join("Ada", 0);
        Push(ada, 1);
        ada.WaitFor(() => Boss(ada) == null);
        AssertHeard(ada, "That was the last boss of this battle.");
        Assert.True(ada.HasNotRead("text_key_battlefield_next_boss"));
    }

    /// <summary>Players who see the first boss die get no further damage increases.</summary>
    [Fact]
    public void Latecomers_have_the_same_fury_as_the_players_who_killed_the_first_boss()
    {
        scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Join("Ada", 0), Join("Bo", 1));
        Hold(ada).WaitFor(() => Boss(ada) != null);
        Hold(bo);
        scenario.Advance(TimeSpan.FromMinutes(5));
        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => ada.Stage.a_fDR == 2 && ada.Stage.a_bOBJReady, 600, Player.FightFrame);
        bo.WaitFor(() => bo.Stage.a_fDR == 2 && bo.Stage.a_bOBJReady, 600, Player.FightFrame);
        bo.Client.SetPaused(true);
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iMaxHP);
        ada.WaitFor(() => Boss(ada) == null, 1200, Player.FightFrame);
        scenario.Advance(TimeSpan.FromMinutes(6));
        var late = Hold(Join("Cy", 2));
        bo.Client.SetPaused(false);
        bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM) && bo.Stage.a_bOBJReady, 1200, Player.FightFrame);
        late.Wait(2);
        Assert.Equal([2, 2, 2], ((Player[])[ada, bo, late]).Select(one => one.Stage.a_fDR));
    }

    [Fact]
    public void Two_teams_fight_over_the_boss_and_the_winner_is_decided_when_time_runs_out()
    {
        scenario.AdvanceTo(11, 10);
        var (red, blue) = (Join("Ada", 0), Join("Bo", 1));
        Assert.Equal(180, MathF.Abs(red.Stage.a_vCamera3D!.a_fDIR - blue.Stage.a_vCamera3D!.a_fDIR));
        Assert.Equal((1, 0), (red.Stage.a_vMainChar!.m_btTEAM, blue.Stage.a_vMainChar!.m_btTEAM));
        Push(red, 0.125f);
        blue.Fight(() => blue.Stage.a_vMainChar!.a_lDAMAGE != 0 && Boss(blue)!.a_iHP > Boss(blue)!.a_iMaxHP * 0.44, 90);
        Push(Hold(blue), 0.5f);

        scenario.Advance(TimeSpan.FromMinutes(5));
        var late = Join("Cy", 2);
        late.WaitForText("12%");
        Assert.Equal(
            (2, Boss(red)!.a_iHP, Boss(red)!.a_iMaxHP),
            (late.Stage.a_fDR, Boss(late)!.a_iHP, Boss(late)!.a_iMaxHP)
        );
        late.Picture("latecomer", 3);

        blue.Stage.a_vMainChar!.a_iKILL = 4;
        Strike(blue, blue.Stage.FindCHAR(late.Account.a_lSerialNO)!, 1_000_000);
        late.WaitFor(() => late.Stage.a_vResultUI.Exists());
        late.Picture("death", 1);
        AssertHeard(red, "Bo has defeated 5 enemies!");
        late.WaitFor(
            () => !late.Stage.a_vMainChar!.IsDie() && !late.Stage.a_vResultUI.Exists(),
            400,
            Player.FightFrame
        );
        Assert.InRange(late.Stage.a_vMainChar!.Owner.Position.X, 28, 32);

        var townsman = scenario.StartInTown("Di", 23);
        long odin = late.Account.a_lOdin;
        blue.Stage.a_vMainChar!.a_iKILL = 9;
        Strike(blue, blue.Stage.FindCHAR(late.Account.a_lSerialNO)!, 1_000_000);
        late.WaitAndTap("revive");
        late.WaitFor(() => !late.Stage.a_vMainChar!.IsDie() && !blue.Stage.FindCHAR(late.Account.a_lSerialNO)!.IsDie());
        Assert.Equal(odin - 10, late.Account.a_lOdin);
        Assert.InRange(late.Stage.a_vMainChar!.Owner.Position.X, 28, 32);
        AssertHeard(townsman, "Battlefield: Bo has defeated 10 enemies!");

        scenario.AdvanceTo(11, 50);
        blue.WaitForText("The battle ends in");
        scenario.AdvanceTo(11, 55);
        blue.WaitFor(() =>
            blue.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0 && Boss(blue) == null && Boss(red) == null
        );
        townsman.WaitAndTap("battlefieldRewards");
        townsman.WaitForText("Anything left at the end");
        townsman.Picture("collecting");
        Assert.True(townsman.Hides("text_key_format_exit_timer"));
        scenario.AdvanceTo(11, 58);
        blue.WaitForText("The battle is over");
        blue.Picture("over", 2);
        blue.Client.SetPaused(true);
        blue.Client.SetPaused(false);
        blue.Wait(1);
        Assert.True(blue.CanTap("lobby"));
        red.WaitForText("No items found.");
        red.Picture("lost", 2);
        blue.LeaveStage().AssertInSync();
        Assert.Equal(
            [false, true, false],
            ((Player[])[red, blue, late])
                .Select(player => player.Account.a_lSerialNO)
                .Select(account =>
                    scenario
                        .InService(service => Mailbox.GetMails(service, account))
                        .Any(mail => mail is { Resource: fame, Count: 40 })
                )
        );
    }

    [Fact]
    public void The_countdown_for_leaving_disappears_when_the_battlefield_closes()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada", 0);
        scenario.AdvanceTo(11, 57);
        ada.WaitFor(() => ada.CanTap("pause"));
        ada.Back();
        ada.WaitAndTap("exit");
        ada.WaitForText("Leaving in");
        scenario.AdvanceTo(11, 58);
        ada.WaitForText("The battle is over");
        ada.Wait(0.5f);
        Assert.Equal((false, true), (ada.Shows("Leaving in"), ada.CanTap("lobby")));
    }

    [Fact]
    public void Auto_play_walks_to_the_boss_if_no_enemy_is_nearby()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada", 0);
        ada.WaitFor(() => Boss(ada) != null && Guards(ada).Count() > 3);
        var (hero, boss) = (ada.Stage.a_vMainChar!, Boss(ada)!);
        Assert.InRange(Vector3.Distance(hero.Owner.Position, boss.Owner.Position), 25, 35);
        ada.WaitFor(() =>
        {
            foreach (var guard in Guards(ada))
                Strike(ada, guard, 100_000);
            return !Guards(ada).Any();
        });

        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        ada.WaitFor(() => Vector3.Distance(hero.Owner.Position, boss.Owner.Position) < 8, 100, Player.FightFrame);
        Assert.InRange(Vector3.Distance(ada.Stage.a_vCamera3D!.Owner.Position, hero.Owner.Position), 5, 20);
    }

    /// <summary>The winner continues with automatic play. Only guards are left until the next boss appears.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(2)]
    public void Auto_play_does_not_attack_idle_players_in_their_camp_after_the_boss_is_dead(byte winner)
    {
        scenario.AdvanceTo(11, 10);
        var (ada, bo) = (Join("Ada", winner), Join("Bo", 1));
        ada.WaitFor(() => Boss(ada) != null && ada.Stage.a_vDicCHARs.Count == 2, 1800, Player.FightFrame);
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iMaxHP);
        ada.WaitFor(() => Boss(ada) == null, 1200, Player.FightFrame);
        var (hero, idle, nearest, frames) = (ada.Stage.a_vMainChar!, bo.Stage.a_vMainChar!, float.MaxValue, 0);
        ada.Fight(() =>
        {
            nearest = Math.Min(nearest, Vector3.Distance(hero.Owner.Position, idle.Owner.Position));
            return idle.a_iHP < idle.a_iMaxHP || ++frames > 2700;
        });

        // The hero has been to the guards in front of the camp, but never close enough to see the idle player.
        Assert.InRange(nearest, hero.GetSeekRange() + 1, 22);
        Assert.Equal(idle.a_iMaxHP, idle.a_iHP);
    }

    [Fact]
    public void Monsters_and_teams_have_different_health_bar_colours()
    {
        scenario.AdvanceTo(11, 10);
        var (red, _) = (Join("Ada", 0), Join("Bo", 1));
        red.WaitFor(() => Guards(red).Count() > 3 && red.Stage.a_vDicCHARs.Count == 2, 1800, Player.FightFrame);

        IEnumerable<KQ_UnitBase> units = [.. red.Stage.a_vDicCHARs.Values, .. Guards(red)];
        Assert.Equal(3, units.Select(unit => unit.a_vDynamicGaugeCtrl!.m_vLifeBar!.SpriteName).Distinct().Count());
    }

    [Fact]
    public void An_idle_teammate_can_be_kicked_by_vote_until_the_battlefield_opens_again()
    {
        scenario.AdvanceTo(11, 10);
        var (ada, _) = (Join("Ada", 0), Join("Bo", 1));
        Assert.Equal(0, ada.BytesOfFrames(20));
        long host = ada.Account.a_lSerialNO;
        var cy = Hold(
            scenario.StartInTown("Cy", 23, 2, (hero, _) => Friends.AddFriendship(hero.Service, host, hero.Account))
        );
        ada.WaitAndTap("inviteAllies");
        ada.WaitForText("Cy");
        ada.Picture("invite");
        ada.TapInRow("Cy", "invite");
        ada.Tap("showTeam");
        cy.Enters(Easy, () => cy.Agree("Ada invites you"));

        Propose(isSpared: true);
        ada.WaitForText("The vote to kick failed.");
        ada.Picture("spared");
        Assert.InRange(ada.Stage.FindCHAR(cy.Account.a_lSerialNO)!.a_fNOTATTACKTIME, 55, 60);
        Propose(isSpared: false);
        cy.WaitFor(() => KQ_ResMGR.a_inst.a_bKickState, 400, Player.FightFrame);
        cy.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, Player.FramesToAScene);
        cy.Agree("The other players voted to kick you");

        cy.SettleInTown().OpenContent("battlefield", Menu).CloseHelp("battlefield.html").Tap("fieldEnter");
        cy.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI, Player.FramesToAScene);
        cy.Agree("Your team voted to kick you");
        cy.SettleInTown().AssertInSync();
        scenario.AdvanceTo(13, 5);
        cy.EnterStage(Easy);

        void Propose(bool isSpared)
        {
            ada.WaitFor(() => ada.Stage.FindCHAR(cy.Account.a_lSerialNO) != null);
            Assert.False(ada.CanTap("kick"));
            scenario.Advance(TimeSpan.FromSeconds(59));
            ada.Stage.FindCHAR(cy.Account.a_lSerialNO)!.a_fNOTATTACKTIME -= 58.5f;
            ada.WaitAndTap("kick");
            ada.WaitForText("Cy is idle");
            ada.Picture("ballot");
            if (!isSpared)
                return;
            Assert.True(ada.CanTap("spare"));
            ada.Press(Key.PadWest);
            ada.Picture("ballot by pad", afterSeconds: 0);
            ada.Press(Key.PadSelect);
        }
    }

    /// <summary>The friend arrives while the host's game is frozen, and the host restarts the game later.</summary>
    [Fact]
    public void An_invited_friend_joins_the_hosts_team_even_if_one_of_them_is_away()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada", 0);
        long host = ada.Account.a_lSerialNO;
        var bo = Hold(
            scenario.StartInTown("Bo", 23, 1, (hero, _) => Friends.AddFriendship(hero.Service, host, hero.Account))
        );
        ada.WaitAndTap("inviteAllies");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        bo.Enters(Easy, () =>
        {
            bo.Agree("Ada invites you");
            bo.WaitFor(() => Scenes.Current != KQ_Constant.m_strSceneTown);
            ada.Client.SetPaused(true);
        });
        ada.Client.SetPaused(false);
        AssertMeet(areAllies: true, ada, bo);

        ada = scenario.Restart(ada, afterCrash: true).ReturnToTown();
        scenario.Advance(TimeSpan.FromSeconds(20));
        AssertMeet(areAllies: true, ada.EnterStage(Easy), bo);
    }

    [Fact]
    public void A_victory_counts_for_missions_even_if_the_player_has_restarted_the_game()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada", 0);
        Push(ada, 0.5f);
        long account = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            Missions.Store(service.Db, account, new StoredMission(Winner, Winner, false, false, 0, 0))
        );
        ada = scenario.Restart(ada).ReturnToTown();
        scenario.AdvanceTo(11, 55);
        ada.WaitFor(() =>
            KQ_MissionMGR.a_inst.GetMission(KQ_MissionType.challenge, Winner)!.a_vProgressCondition!.a_iProgressValue
            == 1
        );
    }

    [Fact]
    public void The_first_two_players_join_opposing_teams_even_if_one_is_away()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Join("Ada", 0);
        ada.Client.SetPaused(true);
        var bo = Join("Bo", 1);
        ada.Client.SetPaused(false);
        AssertMeet(areAllies: false, ada, bo);
    }

    [Fact]
    public void An_average_hero_can_kill_the_boss_alone_in_five_to_eight_minutes()
    {
        scenario.AdvanceTo(11, 10);
        var ada = scenario.StartInTown("Ada", 21).EnterStage(Easy);
        ada.WaitFor(() => !ada.Account.m_bAPIProcess);
        var counts = ada.Count(
            KQ_MissionConditionType.warzone_try,
            KQ_MissionConditionType.battlefield_item_acquisition
        );
        ada.Fight(() => ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0, 480);
        Assert.InRange(ada.Stage.a_vGamePanel!.a_fTimer, 300, 480);

        Hold(ada).Run(ada.Stage.SaveEarnings(null));
        Assert.Equal([5, 1], counts());
    }

    [Fact]
    public void A_stronger_hero_enters_a_harder_battlefield_and_can_change_the_channel()
    {
        scenario.AdvanceTo(11, 10);
        var ada = Hold(scenario.StartInTown("Ada", 66));
        ada.OpenContent("battlefield", Menu)
            .CloseHelp("battlefield.html")
            .Enters(Easy + 100, () => ada.Tap("fieldEnter"));
        ada.WaitAndTap("channel");
        ada.WaitForText("Channel 2");
        ada.Tap("Channel 2 (0:0)");
        ada.Picture("channels");
        ada.Enters(Easy + 100, () => ada.Press(Key.Enter));
        ada.WaitFor(() => Boss(ada) != null && ada.TextOf("channel") == "Channel 2");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_battlefield_tutorial_ends_on_the_battlefield_or_in_the_menu_if_it_is_closed(bool isOpen)
    {
        scenario.Meets = Meets.Tutorials;
        scenario.AdvanceTo(11, 15);
        int level = scenario.InService(_ => StageRun.FindStageData(20800)!.a_iCoreLevel) + 1;
        var ada = scenario.StartHero(level: level, prepare: TutorialScenarios.Owing(KQ_TutorialTYPE.Battlefield));
        ada.SettleInTown().GoTo("ui_scene_stage").GoTo(KQ_Constant.m_strSceneTown);
        ada.WaitFor(() => KQ_TutorialMGR.a_inst.a_vTutorialCTRL != null, Player.FramesToAScene);
        if (!isOpen)
            scenario.AdvanceTo(12, 15);

        TutorialScenarios.Follow(ada, KQ_TutorialTYPE.Battlefield);

        if (isOpen)
        {
            ada.WaitFor(
                () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_eStageType: KQ_StageType.battlefield },
                Player.FramesToAScene
            );
        }
        else
        {
            ada.Wait(1);
            ada.WaitForText("Opens ");
            Assert.True(ada.Hides("text_key_ui_deny_insert_battle_field"));
        }
    }

    [Fact]
    public void Entering_a_battlefield_that_has_just_closed_shows_a_message()
    {
        var ada = scenario.StartInTown("Ada", 23);
        ada.Run(ada.Account.DoAPI_STAGE_START(Easy, false, false, false, 0, 0, 0, 0, false, null));
        ada.Agree("This place is closed");

        var door = ada.Ask(() => new SceneObject("door"));
        ada.Ask(() => door.Add(new KQ_StageCtrl { a_vLoader = door.Add<KQ_SceneLoader>() })).LoadStage(Easy);
        ada.WaitForText("This place is closed");
        ada.Picture("closed_on_arrival");
        ada.Agree("This place is closed");
        ada.SettleInTown().AssertInSync();
    }

    private static KQ_UnitBase? Boss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(BossId).OrNull() is { } boss && !boss.IsDead() ? boss : null;

    private static IEnumerable<KQ_UnitBase> Guards(Player viewer) =>
        viewer
            .Stage.GetUnitList<KQ_UnitBase>(
                viewer.Stage.a_vMainChar,
                KQ_RelationType.enemy,
                bCheckAlive: true,
                bExceptRelationNone: true
            )
            ?.Where(unit => unit != Boss(viewer))
            .ToList()
        ?? [];

    private static Player Hold(Player player)
    {
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        return player;
    }

    private static void Strike(Player player, KQ_UnitBase target, int damage) =>
        target.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)KQ_UnitType.Char,
            player.Perform(damage),
            damage,
            0,
            null,
            null,
            1,
            false
        );

    /// <summary>
    /// Moves the boss towards the player's end of the battlefield. A share of 1 is the way from the middle to the end.
    /// </summary>
    private static void Push(Player player, float share)
    {
        player.WaitFor(() => Boss(player) != null);
        var (boss, before) = (Boss(player)!, Boss(player)!.a_iHP);
        Strike(player, boss, (int)(boss.a_iMaxHP / 2 * share) * (player.Stage.a_vMainChar!.m_btTEAM == 0 ? -1 : 1));
        player.WaitFor(() => Math.Abs(boss.a_iHP - before) > boss.a_iMaxHP / 20);
    }

    private static void AssertMeet(bool areAllies, Player one, Player other)
    {
        one.WaitFor(() => one.Stage.a_vDicCHARs.Count == 2, 1800, Player.FightFrame);
        Assert.Equal(areAllies, one.Stage.a_vMainChar!.m_btTEAM == other.Stage.a_vMainChar!.m_btTEAM);
    }

    private static void AssertHeard(Player player, params string[] lines) =>
        Array.ForEach(lines, text =>
            player.WaitFor(() => KQ_ChattingMGR.a_inst.a_vChatLog.Any(line => line.a_strMSG.Contains(text)), what: text)
        );

    private Player Join(string nickname, byte slot) => Hold(scenario.StartInTown(nickname, 23, slot)).EnterStage(Easy);
}

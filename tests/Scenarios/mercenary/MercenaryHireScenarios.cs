using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class MercenaryHireScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int HardestTrial = 1010102;
    private const int TrialBoss = 10301;

    private Scenario scenario = null!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_mercenary_hired_during_training_joins_a_trial_obeys_the_host_and_returns()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30, slot: 2));
        bo.RegisterAsMercenary();
        ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Bo");
        bo.Enters(Trial, () => Invite(ada, bo));
        ada.Tap("invitePlayers");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists() && !KQ_ResMGR.a_inst.a_bMainGame);
        AssertTrainingSaved(bo);
        bo.WaitFor(() => bo.CanTap("takeBack") && !AutoButton(bo).Active && bo.Shows("Mercenary points 0"));
        bo.Fight(() => bo.Stage.a_vMainChar!.a_iMonsterKILL > 0, 60);

        bo.Stage.OnCC_MERCENARY_SKILL_STATE(
            new()
            {
                lUnitID = 999,
                lTargetID = IdOf(bo),
                bReply = true,
            }
        );
        Assert.True(bo.Stage.a_vMainChar!.a_bUseMercenarySKILL);
        ada.WaitAndTap("usesSkills");
        ada.WaitFor(() => ada.Find("usesBasic") != null);
        Assert.False(bo.Stage.a_vMainChar!.a_bUseMercenarySKILL);

        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => Boss(ada) != null && Boss(bo) != null, 2000);
        bo.Strike(Boss(bo)!, 1);
        bo.Strike(Boss(bo)!, Boss(bo)!.a_iMaxHP / 2);
        ada.WaitForText("Command points 3");
        ada.Picture("trial_host");
        bo.Picture("trial_mercenary");

        // The first draw is for Bo, because Bo hit the boss first. The second draw is for Ada, who wins the jackpot.
        scenario.Rig(() => DrawPrizes() >= 0 && DrawPrizes() == 0);
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iHP);
        ada.WaitFor(() => ada.Find("popup_jackpot_ui") != null);
        ada.Picture("jackpot");
        ada.Wait(1.7f);
        Assert.Null(ada.Find("popup_jackpot_ui"));

        ada.Back();
        ada.WaitFor(() => ada.Find("servedPoints") != null && ada.TextOf("servedPoints") == "3");
        ada.WaitAndTap("exit");
        bo.WaitFor(() => bo.Find("leaving") != null, 3000);
        bo.Picture("sent_home", 1.5f);
        Assert.Equal("5", bo.TextOf("servedPoints"));
        AssertPoints(ada.SettleInTown(), 0, 3);
        AssertPoints(bo.SettleInTown(), 5, 0);

        bo.WaitAndTap("valorRewards");
        bo.WaitAndTap("free");
        bo.Agree("Collect now?");
        bo.Agree("Drops collected.");
        bo.SettleInTown().TapSideButton("mercenaryOn");
        bo.WaitForText("1 total");
        Assert.Equal(30, KQ_ResMGR.a_inst.a_dicMercenaryReward[KQ_ResourceType.ancient_token]);
        bo.Picture("log_trial");
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Mercenaries_can_be_invited_again_after_declining_and_leave_the_list_when_they_quit(bool raid)
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30).RegisterAsMercenary());
        if (raid)
            OpenRaidRoom(ada);
        else
            ada.EnterStage(Trial).WaitAndTap("invitePlayers");

        for (int i = 0; i < 2; i++)
        {
            ada.WaitForText("Bo");
            ada.TapInRow("Bo", "invite");
            ada.WaitForText("Invited");
            bo.WaitForText("Ada hired you");
            bo.Back();
            scenario.Advance(TimeSpan.FromSeconds(6));
        }

        scenario.Quit(bo);
        ada.WaitFor(() => !ada.Shows("Invited"));
    }

    [Fact]
    public void The_second_host_to_hire_the_same_mercenary_is_told_that_someone_else_was_first()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, cy) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Cy", 30));
        var bo = scenario.StartInTown("Bo", 30).RegisterAsMercenary();
        foreach (var host in (Player[])[ada, cy])
        {
            host.EnterStage(Trial).WaitAndTap("invitePlayers");
            host.WaitForText("Bo");
        }

        ada.TapInRow("Bo", "invite");
        cy.TapInRow("Bo", "invite");
        cy.WaitForText("Someone else just hired Bo.");
        cy.Picture("taken");
        Assert.True(ada.HasNotRead("text_key_mercenary_taken"));
        ada.Companions.Remove(bo);
        cy.Companions.Remove(bo);
        cy.Press(Key.Enter);
        cy.WaitFor(() => !cy.Shows("Invited"), 360);
        bo.RunTo("stage_valour");
    }

    [Fact]
    public void A_mercenary_stops_fighting_when_the_host_leaves()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30));
        ada.HireInto(Trial, bo.RegisterAsMercenary(), "Bo");
        bo.Fight(() => bo.Stage.a_vMainChar!.a_iMonsterKILL > 0, 60);
        ada.Back();
        ada.WaitAndTap("exit");

        // An attack that has already started may still hit.
        bo.WaitForText("Your host has left");
        bo.Wait(2);
        var view = bo.Stage.a_vCamera3D!.Owner.Get<Camera>()!;
        Assert.InRange(view.WorldToViewport(bo.Stage.a_vMainChar!.Owner.Position).X, 0.05f, 0.42f);
        int kills = bo.Stage.a_vMainChar!.a_iMonsterKILL;
        bo.Wait(3);
        Assert.Equal(kills, bo.Stage.a_vMainChar!.a_iMonsterKILL);
    }

    [Fact]
    public void A_mercenary_sees_no_victory_if_the_host_leaves_the_raid_early()
    {
        scenario = new();
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30).RegisterAsMercenary());
        OpenRaidRoom(ada);
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        bo.RunTo(KQ_Constant.m_strSceneRTRaid);
        ada.Wait(2);
        ada.Back();
        ada.WaitAndTap("startRaid");
        ada.Agree("with 2 players");
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vMainChar.a_vMercenaryHost: not null },
            Player.FramesToAScene
        );
        ada.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
            Player.FramesToAScene
        );
        ada.Wait(1);
        ada.Back();
        ada.WaitAndTap("exit");

        bo.WaitForText("Your host has left", 1200);
        Assert.True(bo.Hides("text_key_ui_result_cleared"));
    }

    [Fact]
    public void A_dead_mercenary_returning_from_sleep_is_told_that_the_host_has_left()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30));
        ada.HireInto(Trial, bo.RegisterAsMercenary(), "Bo");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists());
        bo.Strike(bo.Stage.a_vMainChar!, 1_000_000);
        bo.WaitFor(() => bo.Stage.a_vMainChar!.IsDie());
        bo.Client.SetPaused(true);
        ada.Back();
        ada.WaitAndTap("exit");
        ada.SettleInTown();

        bo.Client.SetPaused(false);
        bo.WaitForText("Your host has left", 1200);
    }

    [Fact]
    public void A_mercenary_keeps_fighting_while_the_host_reconnects()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30));
        ada.HireInto(Trial, bo.RegisterAsMercenary(), "Bo");
        scenario.Service.RoomServer.Disconnect(IdOf(ada), GROUP_TYPE.GAME_ROOM);
        bo.Wait(7);
        Assert.Equal(
            (false, IdOf(ada)),
            (bo.Shows("Your host has left"), bo.Stage.a_vMainChar!.a_vMercenaryHost!.m_lUnitID)
        );
    }

    [Fact]
    public void Mercenaries_who_cannot_enter_the_stage_are_not_listed()
    {
        const string Weak = "Brenna";
        scenario = new();
        var ada = scenario.StartInTown("Ada", 80);
        scenario.StartInTown(Weak, 30, slot: 1).RegisterAsMercenary();
        scenario.StartInTown("Cyrus", 80, slot: 2).RegisterAsMercenary();
        ada.EnterStage(HardestTrial).WaitAndTap("invitePlayers");
        ada.WaitForText("Cyrus");
        Assert.False(ada.Shows(Weak));
    }

    [Fact]
    public void Raid_mercenaries_earn_points_and_can_take_back_control_of_their_hero()
    {
        scenario = new();
        var ada = scenario.StartInTown("Ada", 26);
        var (bo, cy) = (
            scenario.StartInTown("Bo", 40, slot: 1),
            scenario.StartInTown("Cy", 26, slot: 2).RegisterAsMercenary()
        );
        bo.RegisterAsMercenary();
        OpenRaidRoom(ada);
        ada.WaitForText("Bo");
        Invite(ada, bo);
        bo.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame);
        AssertTrainingSaved(bo);
        ada.TapInRow("Cy", "invite");
        foreach (var member in (Player[])[ada, bo, cy])
        {
            member.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 3 }
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                6000
            );
        }

        var panel = ada.Stage.a_vGamePanel!;
        int slot = ada.Stage.FindCHAR(IdOf(cy))!.a_iMercenaryIndex;
        Assert.Equal(2, panel.GetMercenaryCount(KQ_StageType.realtimeraid));
        scenario.Faults.Delay = TimeSpan.FromMilliseconds(50);
        ada.Tap(panel.m_vMercenarySkillRoot![slot]!.Children.Single(button => button.Name == "basic"));
        Assert.True(
            panel.m_vMercenaryAutoSkill![slot]!.Active && panel.m_vMercenarySkillCollider!.All(area => !area!.Enabled)
        );
        scenario.Faults.Delay = TimeSpan.Zero;
        ada.WaitFor(() => panel.m_vMercenaryOnlyBasic![slot]!.Active && !panel.m_vMercenaryAutoSkill[slot]!.Active);
        Assert.False(cy.Stage.a_vMainChar!.a_bUseMercenarySKILL);

        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        ada.Fight(() => ada.Stage.a_iMercenaryPoint >= 6).Picture("raid_host", 0.1f);
        var fallen = cy.Stage.a_vMainChar!;
        cy.Strike(fallen, fallen.a_iMaxHP * 2);
        cy.WaitFor(() => fallen.IsDie() && cy.Stage.a_vResultUI.Exists());
        cy.Wait(0.5f);
        cy.Press(Key.Enter);
        cy.WaitFor(() => !fallen.IsDie() && fallen.a_isAutoPlay && cy.CanTap("takeBack"), 1200, Player.FightFrame);
        ada.WaitFor(() => panel.m_vMercenarySkillRoot[slot]!.Active);
        cy.Tap("takeBack");
        cy.Agree("You're back in control.");
        Assert.True(AutoButton(cy).Active && cy.Find("takeBack") == null && cy.Find("mercenaryPoints") == null);
        ada.WaitFor(() => !panel.m_vMercenarySkillRoot[slot]!.Active);
        int byCy = ada.Stage.a_dicCommandPoint[IdOf(cy)];
        cy.Tap(AutoButton(cy));

        ada.Win().Picture("raid_host_result");
        bo.WaitFor(() => bo.Find("leaving") != null);
        bo.Picture("raid_mercenary_result");
        Assert.Equal(($"{45 + byCy}", "75"), (ada.TextOf("servedPoints"), bo.TextOf("servedPoints")));
        ada.Tap("exit");
        AssertPoints(ada.SettleInTown(), 0, 45 + byCy);
        AssertPoints(bo.SettleInTown(), 75, 0);

        bo.TapSideButton("mercenaryOn");
        bo.Picture("log_raid");
        Assert.All((string[])["Times hired", "Mercenary points", "75", "Gold"], text =>
            Assert.True(bo.Shows(text), text)
        );
        Assert.True(KQ_ResMGR.a_inst.a_lMercenaryEXP > 0);
        bo.Tap("resign");
        bo.WaitFor(() => bo.CanTap("mercenaryOff") && bo.Find("training") == null);
        Assert.Empty(KQ_ResMGR.a_inst.a_dicMercenaryLOG);
    }

    [Fact]
    public void A_mercenary_stays_hired_after_death_a_disconnect_and_a_service_restart()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.HireInto(Trial, bo, "Bo");
        ada.Tap("invitePlayers");
        var hero = bo.Stage.a_vMainChar!;
        bo.WaitFor(() => hero.a_vMercenaryHost.Exists());
        ada.WaitAndTap("usesSkills");
        ada.WaitFor(() => ada.Find("usesBasic") != null);

        bo.Strike(hero, hero.a_iMaxHP * 2);
        bo.WaitFor(() => hero.IsDie() && bo.Stage.a_vResultUI.Exists());
        bo.Picture("fallen");
        bo.Press(Key.Enter);
        bo.WaitFor(() => !hero.IsDie() && !bo.Stage.a_vResultUI.Exists(), 1200, Player.FightFrame);
        AssertServes();

        scenario.Service.RoomServer.Disconnect(IdOf(bo), GROUP_TYPE.GAME_ROOM);
        ada.WaitFor(() => !ada.Stage.FindCHAR(IdOf(bo)).Exists());
        AssertServes();

        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => Boss(ada) != null && Boss(bo) != null, 2000);
        bo.Strike(Boss(bo)!, 1);
        ada.WaitForText("Command points 3");
        scenario.Service.Restart();
        bo.WaitFor(() => !bo.IsOnline(GROUP_TYPE.GAME_ROOM));
        bo.WaitFor(() => bo.IsOnline(GROUP_TYPE.GAME_ROOM) && ada.IsOnline(GROUP_TYPE.GAME_ROOM), 3000);
        AssertServes();

        // Bo doesn't pay for a second revival, and therefore returns to town with the points earned so far.
        bo.Strike(hero, hero.a_iMaxHP * 2);
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 3000, Player.FightFrame);
        AssertPoints(bo.SettleInTown(), 5, 0);
        Assert.Equal(1, KQ_ResMGR.a_inst.a_dicMercenaryLOG[KQ_StageType.mercenary]);
        ada.Tap("invitePlayers");
        ada.WaitFor(() => ada.CanTap("invite") && ada.Shows("Mercenary"));
        ada.Tap("invitePlayers");

        // Changing the channel starts a new stage, which does not show the points from the previous one.
        ChangeChannel(ada, "Channel 2");
        ada.Back();
        ada.WaitAndTap("exit");
        AssertPoints(ada.SettleInTown(), 0, 3);

        void AssertServes()
        {
            ada.WaitFor(() => ada.Stage.FindCHAR(IdOf(bo)).Exists() && ada.CanTap("usesBasic"), 3000);
            bo.WaitFor(() => hero.a_vMercenaryHost.Exists() && hero.a_isAutoPlay && bo.CanTap("takeBack"));
            long dealt = hero.a_lDAMAGE;
            bo.Fight(() => hero.a_lDAMAGE > dealt, 60);
        }
    }

    [Fact]
    public void Mercenaries_for_friends_only_are_listed_only_for_friends_and_guildmates()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
        );
        long host = IdOf(ada);
        var friend = scenario
            .StartInTown("Fritha", 30, prepare: (hero, _) => Friends.AddFriendship(hero.Service, host, hero.Account))
            .RegisterAsMercenary("friendsOnly");
        scenario
            .StartInTown("Gilda", 30, prepare: (hero, _) =>
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
            )
            .RegisterAsMercenary("friendsOnly");
        scenario.StartInTown("Stig", 30).RegisterAsMercenary("friendsOnly");

        ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Fritha");
        ada.Picture("friends_and_guild");
        Assert.Equal((true, false), (ada.Shows("Gilda"), ada.Shows("Stig")));
        friend.Enters(Trial, () => ada.TapInRow("Fritha", "invite"));
        ada.WaitForText("Command points 0");
    }

    [Fact]
    public void A_mercenary_whose_hire_failed_plays_the_next_stage_independently()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        bo.WaitForText(" hired you: ");
        scenario.Quit(ada);
        bo.WaitForText("You can't join that player right now.");
        bo.Wait(3);

        bo.Idle().OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
        bo.Enters(StageIds.TowerFloor, () => Array.ForEach([1, 2], _ => bo.Press(Key.Enter)));
        Assert.Contains(bo.Stage.a_vGamePanel!.m_vAutoPlay!, button => button!.Active);
        bo.Win();
        bo.Wait(9);
        Assert.True(bo.Ask(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_mercenary_returns_to_town_if_the_host_quits_during_the_arrival(bool raid)
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        if (raid)
            OpenRaidRoom(ada);
        else
            ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is not KQ_SquareUI);
        scenario.Quit(ada);

        bo.WaitFor(
            () => bo.IsOnline(GROUP_TYPE.GAME_ROOM) && KQ_UIBase.a_vCurrentUI is KQ_UIBaseMMO,
            Player.FramesToAScene
        );
        Assert.False(bo.Ask(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI));
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 3000, Player.FightFrame);
    }

    [Fact]
    public void A_mercenary_who_changes_channel_is_no_longer_hired()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.HireInto(Trial, bo, "Bo");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists());

        ChangeChannel(bo, "Channel 2");
        bo.Wait(25);
        Assert.Equal((true, null), (AutoButton(bo).Active, bo.Find("takeBack")));
        Assert.False(bo.Stage.a_vResultUI.Exists());

        // Back in the host's channel, Bo is an ordinary player and no longer the host's mercenary.
        ChangeChannel(bo, "Channel 1");
        ada.WaitFor(() => ada.Stage.FindCHAR(IdOf(bo)).Exists());
        Assert.False(ada.Stage.a_dicCommandCheck[IdOf(bo)]);
    }

    [Fact]
    public void A_mercenary_who_leaves_for_the_shop_plays_the_next_adventure_independently()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.HireInto(Trial, bo, "Bo");
        bo.WaitFor(() => bo.CanTap("takeBack"));

        // In the game, players get to the shop by a hint next to the result, and from there to the map by a mission.
        bo.GoTo(KQ_Constant.m_strSceneShop).GoTo(KQ_Constant.m_strSceneStage).EnterStage(StageIds.Adventure);
        bo.Wait(1);
        Assert.Equal((true, null), (AutoButton(bo).Active, bo.Find("takeBack")));
    }

    [Fact]
    public void A_mercenary_arriving_after_the_trial_has_closed_returns_to_town()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Bo");
        ada.TapInRow("Bo", "invite");
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is not KQ_SquareUI);
        scenario.Advance(TimeSpan.FromMinutes(50));

        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI, Player.FramesToAScene);
        bo.Picture("late", 3);
        bo.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 3000, Player.FightFrame);
    }

    [Fact]
    public void A_mercenary_who_takes_back_control_can_hire_another_mercenary()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var (ada, bo) = (
            scenario.StartInTown("Ada", 30),
            scenario.StartInTown("Bo", 30, slot: 2).RegisterAsMercenary()
        );
        var cy = scenario.StartInTown("Cy", 30, slot: 1).RegisterAsMercenary();
        ada.HireInto(Trial, bo, "Bo");
        ada.Tap("invitePlayers");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists());
        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => Boss(ada) != null && Boss(bo) != null, 2000);
        bo.Strike(Boss(bo)!, 1);
        bo.WaitFor(() => bo.MercenaryData.a_iWeekMercenaryPoint == 5, 3000, Player.FightFrame);

        bo.Tap("takeBack");
        bo.Agree("You're back in control.");
        bo.WaitAndTap("invitePlayers");
        bo.WaitForText("Cy");
        cy.Enters(Trial, () => bo.TapInRow("Cy", "invite"));
        bo.Tap("invitePlayers");
        cy.WaitFor(() => Boss(cy) != null && Boss(bo) != null && cy.Stage.a_vMainChar!.a_vMercenaryHost.Exists(), 2000);
        cy.Strike(Boss(cy)!, 1);
        bo.WaitForText("Command points 3");
        bo.Back();
        bo.WaitAndTap("exit");
        AssertPoints(bo.SettleInTown(), 5, 3);
    }

    /// <summary>
    /// Makes the same random draws as the trial does for each player who is rewarded for the boss. Returns the result
    /// of the last draw: 0 wins the ticket.
    /// </summary>
    private static int DrawPrizes() =>
        LocalRandom.Range(0, 2) + LocalRandom.Range(0, 5) < 0 ? -1 : LocalRandom.Range(0, 10);

    private static long IdOf(Player player) => player.Account.a_lSerialNO;

    private static SceneObject AutoButton(Player player) => player.Stage.a_vGamePanel!.m_vAutoPlay![0]!;

    private static KQ_UnitBase? Boss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNull() is { } boss && !boss.IsDie() ? boss : null;

    private static void ChangeChannel(Player player, string channel)
    {
        player.WaitAndTap("channel");
        player.WaitForText(channel);
        player.TapInRow(channel);
        player.Enters(Trial, () => player.Press(Key.Enter));
    }

    private static void OpenRaidRoom(Player host)
    {
        host.OpenContent("raid", "popup_raid_select").Tap("inviteOnly");
        host.Tap("liveRaid");
        host.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        host.WaitAndTap("invitePlayers");
        host.WaitAndTap("mercenaries");
    }

    private static void Invite(Player host, Player mercenary)
    {
        mercenary.OpenTraining().StartTraining().TrainUntil(() => mercenary.MercenaryData.a_iMiniGameScore > 0);
        host.TapInRow("Bo", "invite");
        mercenary.WaitForText(" hired you: ");
        mercenary.Picture("called");
        Assert.False(mercenary.Training.a_bIsPlaying);
    }

    private static void AssertPoints(Player player, int selection, int command)
    {
        Assert.Equal(
            (selection, command),
            (player.MercenaryData.a_iWeekMercenaryPoint, player.MercenaryData.a_iCommandPoint)
        );
        player.AssertInSync();
    }

    private void AssertTrainingSaved(Player player)
    {
        long account = IdOf(player);
        Assert.InRange(
            scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).Score),
            100,
            600
        );
    }
}

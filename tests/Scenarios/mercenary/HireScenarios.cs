using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class HireScenarios : IDisposable
{
    private const int Trial = 1010100;
    private const int TrialBoss = 10301;

    private Scenario scenario = null!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_mercenary_is_called_from_his_training_into_a_trial_obeys_his_host_only_and_is_sent_home()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true }) { RoomsKeepPace = true };
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30, slot: 2));
        bo.RegisterAsMercenary();
        ada.EnterStage(Trial).WaitAndTap("invitePlayers");
        ada.WaitForText("Bo");
        bo.Enters(Trial, () => Invite(ada, bo));
        ada.Tap("invitePlayers");
        bo.WaitFor(() => bo.Stage.a_vMainChar!.a_vMercenaryHost.Exists() && !KQ_ResMGR.a_inst.a_bMainGame);
        AssertTrainingSaved(bo);
        bo.WaitFor(() => bo.CanTap("takeBack") && !AutoButton(bo).Active && bo.Shows("Service points 0"));
        bo.Fight(() => bo.Stage.a_vMainChar!.a_iMonsterKILL > 0, 60);

        bo.Stage.OnCC_MERCENARY_SKILL_STATE(new() { lUnitID = 999, lTargetID = IdOf(bo), bReply = true });
        Assert.True(bo.Stage.a_vMainChar!.a_bUseMercenarySKILL);
        ada.WaitAndTap("usesSkills");
        ada.WaitFor(() => ada.Seek("usesBasic") != null);
        Assert.False(bo.Stage.a_vMainChar!.a_bUseMercenarySKILL);

        scenario.Advance(TimeSpan.FromMinutes(1));
        bo.WaitFor(() => Boss(ada) != null && Boss(bo) != null, 2000);
        Strike(bo, Boss(bo)!, 1);
        Strike(bo, Boss(bo)!, Boss(bo)!.a_iMaxHP / 2);
        ada.WaitForText("Command points 3");
        ada.Picture("trial_host");
        bo.Picture("trial_mercenary");
        Strike(ada, Boss(ada)!, Boss(ada)!.a_iHP);
        bo.WaitFor(() => bo.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0);
        bo.Stage.a_vReinforceMaterialData!.ResetData((int)KQ_ResourceType.fire_halcon, 120, 3);
        bo.Picture("jackpot");
        bo.Pass(1.7f);
        Assert.Null(bo.Seek("popup_jackpot_ui"));

        ada.Back();
        ada.WaitFor(() => ada.Seek("servedPoints") != null && ada.TextOf("servedPoints") == "3");
        ada.WaitAndTap("exit");
        bo.WaitFor(() => bo.Seek("leaving") != null, 3000);
        bo.Picture("sent_home", 1.5f);
        Assert.Equal("5", bo.TextOf("servedPoints"));
        AssertPoints(ada.SettleInTown(), 0, 3);
        AssertPoints(bo.SettleInTown(), 5, 0);

        bo.WaitAndTap("valorRewards");
        bo.WaitAndTap("free");
        bo.Agree("Collect now?");
        bo.Agree("The drops are yours.");
        bo.SettleInTown().TapSideButton("mercenaryOn");
        bo.WaitForText("1 in all");
        Assert.Equal(30, KQ_ResMGR.a_inst.a_dicMercenaryReward[KQ_ResourceType.ancient_token]);
        bo.Picture("log_trial");
    }

    [Fact]
    public void In_a_raid_one_mercenary_serves_through_four_bosses_and_the_other_takes_his_hero_back()
    {
        scenario = new() { RoomsKeepPace = true };
        var ada = scenario.StartInTown("Ada", 26);
        var (bo, cy) = (scenario.StartInTown("Bo", 40, slot: 1), scenario.StartInTown("Cy", 26, slot: 2).RegisterAsMercenary());
        bo.RegisterAsMercenary();
        ada.OpenContent("raid", "popup_raid_select").Tap("inviteOnly");
        ada.Tap("liveRaid");
        ada.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        ada.WaitAndTap("invitePlayers");
        ada.WaitAndTap("mercenaries");
        ada.WaitForText("Bo");
        Invite(ada, bo);
        bo.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => !KQ_ResMGR.a_inst.a_bMainGame);
        AssertTrainingSaved(bo);
        ada.TapInRow("Cy", "invite");
        foreach (var member in (Player[])[ada, bo, cy])
        {
            member.WaitFor(() =>
                KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 3 } && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0, 6000);
        }

        var panel = ada.Stage.a_vGamePanel!;
        int slot = ada.Stage.FindCHAR(IdOf(cy))!.a_iMercenaryIndex;
        Assert.Equal(2, panel.GetMercenaryCount(KQ_StageType.realtimeraid));
        scenario.Switches.Delay = TimeSpan.FromMilliseconds(50);
        ada.Tap(panel.m_vMercenarySkillRoot![slot]!.Children.Single(button => button.Name == "basic"));
        Assert.True(panel.m_vMercenaryAutoSkill![slot]!.Active && panel.m_vMercenarySkillCollider!.All(area => !area!.Enabled));
        scenario.Switches.Delay = TimeSpan.Zero;
        ada.WaitFor(() => panel.m_vMercenaryOnlyBasic![slot]!.Active && !panel.m_vMercenaryAutoSkill[slot]!.Active);
        Assert.False(cy.Stage.a_vMainChar!.a_bUseMercenarySKILL);

        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        ada.Fight(() => ada.Stage.a_iMercenaryPoint >= 6).Picture("raid_host", 0.1f);
        cy.Tap("takeBack");
        cy.Agree("Your hero is yours again.");
        Assert.True(AutoButton(cy).Active && cy.Seek("takeBack") == null && cy.Seek("mercenaryPoints") == null);
        ada.WaitFor(() => !panel.m_vMercenarySkillRoot[slot]!.Active);
        int byCy = ada.Stage.a_dicCommandPoint[IdOf(cy)];
        cy.Tap(AutoButton(cy));

        ada.Win().Picture("raid_host_result");
        bo.WaitFor(() => bo.Seek("leaving") != null);
        bo.Picture("raid_mercenary_result");
        Assert.Equal(($"{45 + byCy}", "75"), (ada.TextOf("servedPoints"), bo.TextOf("servedPoints")));
        ada.Tap("exit");
        AssertPoints(ada.SettleInTown(), 0, 45 + byCy);
        AssertPoints(bo.SettleInTown(), 75, 0);

        bo.TapSideButton("mercenaryOn");
        bo.Picture("log_raid");
        Assert.All((string[])["Times hired", "Service points", "75", "Gold"], text => Assert.True(bo.Shows(text), text));
        Assert.True(KQ_ResMGR.a_inst.a_lMercenaryEXP > 0);
        bo.Tap("resign");
        bo.WaitFor(() => bo.CanTap("mercenaryOff") && bo.Seek("training") == null);
        Assert.Empty(KQ_ResMGR.a_inst.a_dicMercenaryLOG);
    }

    private static long IdOf(Player player) => player.Account.a_lSerialNO;

    private static SceneObject AutoButton(Player player) => player.Stage.a_vGamePanel!.m_vAutoPlay![0]!;

    private static KQ_UnitBase? Boss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNone() is { } boss && !boss.IsDie() ? boss : null;

    private static void Strike(Player player, KQ_UnitBase target, int damage) =>
        target.SendCS_DEFEND_REQ(KQ_DefendAction.Damage, (byte)KQ_UnitType.Char, IdOf(player), damage, 1, null, null, 0, false);

    private static void Invite(Player host, Player mercenary)
    {
        mercenary.OpenTraining().StartTraining().TrainUntil(() => mercenary.MercenaryData.a_iMiniGameScore > 0);
        host.TapInRow("Bo", "invite");
        mercenary.WaitForText("Changing channel in");
        mercenary.Picture("called");
        Assert.False(mercenary.Training.a_bIsPlaying);
    }

    private static void AssertPoints(Player player, int selection, int command)
    {
        Assert.Equal((selection, command), (player.MercenaryData.a_iWeekMercenaryPoint, player.MercenaryData.a_iCommandPoint));
        player.AssertInSync();
    }

    private void AssertTrainingSaved(Player player)
    {
        long account = IdOf(player);
        Assert.InRange(scenario.InService(service => MercenaryRecord.Of(Hero.Current(service, account)!).Score), 100, 600);
    }
}

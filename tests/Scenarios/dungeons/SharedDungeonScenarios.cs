using Orvane.Service;
using static Orvane.Game.KQ_FieldPlayerListItemCtrl;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class SharedDungeonScenarios : IDisposable
{
    private const int Raid = KQ_Constant.m_iREALTIMERAIDSTAGE;
    private const int Trial = StageIds.Trial;
    private const int SecondTrial = 1010200;
    private const int TrialBoss = 10301;
    private const string TrialMenu = "subjugate_prepare_popup";

    private Scenario scenario = null!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Three_players_keep_all_live_raid_rewards_though_two_lose_their_connection()
    {
        scenario = new();

        // The heroes are strong enough that nobody dies and is sent home before the end.
        Player[] party =
        [
            .. ((string[])["Ada", "Bo", "Cy"]).Select((name, slot) => scenario.StartInTown(name, 35, (byte)slot)),
        ];
        var (ada, bo) = (party[0], party[1]);
        long gold = bo.Account.a_lGold;
        ada.GatherForRaid();
        bo.GatherForRaid().WaitForText("Ada");
        Assert.True(ada.CanTap("startRaid") && !bo.CanTap("startRaid"));
        ada.Picture("room");
        party[2].GatherForRaid().WaitFor(() => party[2].Find("countdown") != null);
        party[2].Picture("countdown");
        ada.WaitFor(() => ada.Find("popup_realtimeraid_ready") != null, Player.FramesToAScene);
        ada.Picture("ready");
        foreach (var member in party)
        {
            member.WaitFor(
                () =>
                    KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_vDicCHARs.Count: 3 }
                    && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
                3000
            );
            member.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        }

        ada.Fight(() => ada.Stage.a_eCurrRealTimeRaidReward == KQ_BuffID.RealTimeRaid1);
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);

        // A window that freezes for some seconds, for example while the user drags it, falls behind with its messages.
        var network = party[2].Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl);
        for (int message = 0; message < 202; message++)
            network.OnSESSION_MSG(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ));
        Assert.False(party[2].IsOnline(GROUP_TYPE.GAME_ROOM));
        ada.WaitFor(() => party[2].IsOnline(GROUP_TYPE.GAME_ROOM), 1000, Player.FightFrame);
        ada.Fight(() => ada.Stage.FindUnit<KQ_UnitBase>(10401).OrNull() is { } last && last.a_iHP < last.a_iMaxHP * 0.7)
            .Picture("live_fight", 0);
        Array.ForEach(party, member =>
            Assert.Equal(KQ_StageResult.Perfect, member.Fight().Stage.a_vResultUI!.a_eResult)
        );
        ada.Picture("live_result", 2);
        string time = ada.TextOf("time");
        ada.Wait(1.5f);
        Assert.Equal(time, ada.TextOf("time"));
        Assert.InRange(ada.Stage.a_vGamePanel!.a_fRaidContribution.Sum(), 0.9f, 1.001f);

        bo.Press(Key.Enter);
        bo.SettleInTown().AssertInSync();
        Assert.True(bo.Account.a_lGold > gold);
        long account = bo.Account.a_lSerialNO;
        Assert.Equal(
            4,
            scenario.InService(service => Buffs.GetActiveSince(Hero.FindCurrent(service, account)!, service.Now).Count)
        );
    }

    [Fact]
    public void A_live_raid_host_can_invite_a_friend_and_win_alone_after_the_friend_dies()
    {
        scenario = new();
        var ada = scenario.StartInTown("Ada", 45);
        long host = ada.Account.a_lSerialNO;
        var bo = scenario.StartInTown("Bo", 20, prepare: (hero, _) =>
            Friends.AddFriendship(hero.Service, host, hero.Account)
        );
        ada.GatherForRaid(inviteOnly: true).Picture("room_alone");
        ada.Tap("invitePlayers");
        ada.WaitForText("Bo");
        ada.Picture("invite_list");
        ada.TapInRow("Bo", "look");
        ada.WaitFor(() => ada.Find("detailLayer") != null);
        ada.Picture("room_profile");
        ada.Back();
        ada.Wait(0.5f);
        ada.TapInRow("Bo", "invite");
        ada.WaitForText("Invited");
        ada.Widget("players").Get<ListView>()!.Refresh();
        Assert.True(ada.Shows("Invited"));
        ada.Back();
        bo.Agree("Ada");
        ada.WaitFor(() => ((KQ_RealTimeRaidUI)KQ_UIBase.a_vCurrentUI!).a_vDicCHARs.Count == 2, Player.FramesToAScene);
        ada.WaitAndTap("startRaid");
        ada.Enters(Raid, () => ada.Agree("with 2 players"));
        bo.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is KQ_PlayUI && KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0,
            Player.FramesToAScene
        );

        bo.Strike(bo.Stage.a_vMainChar!, 1_000_000);
        bo.WaitForText("Revive within");
        bo.Picture("live_death", 1.5f);
        ada.Win();
        bo.SettleInTown().AssertInSync();
    }

    [Fact]
    public void New_friends_appear_in_the_open_raid_invitation_list()
    {
        scenario = new();
        var (ada, bo) = (scenario.StartInTown("Ada", 20), scenario.StartInTown("Bo", 20));
        var (host, asked) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO friend_request VALUES ({host}, {asked}, {service.Now})")
        );
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");
        ada.WaitForText("No one to invite right now.");

        bo.TapSideButton("friends");
        bo.WaitAndTap("findTab");
        bo.WaitForText("Ada");
        bo.TapInRow("Ada", "accept");
        ada.WaitFor(() => ada.CanTap("invite"));
    }

    [Fact]
    public void The_invitation_list_says_if_all_friends_in_town_are_below_the_raid_level()
    {
        scenario = new();
        var ada = scenario.StartInTown("Ada", 20);
        long host = ada.Account.a_lSerialNO;
        scenario.StartInTown("Bo", 19, prepare: (hero, _) => Friends.AddFriendship(hero.Service, host, hero.Account));
        ada.GatherForRaid(inviteOnly: true).Tap("invitePlayers");
        ada.WaitForText("Everyone in town is below level 20.");
        ada.Picture("too_young");
    }

    [Fact]
    public void Players_asleep_when_a_trial_boss_spawns_and_dies_still_get_mission_progress()
    {
        const int TwentyBosses = 20701;
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        var (ada, bo) = (Join("Ada"), Join("Bo"));
        bo.Client.SetPaused(true);
        scenario.Advance(TimeSpan.FromSeconds(61));
        ada.WaitFor(() => Boss(ada) != null, 3000, Player.FightFrame);
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iMaxHP / 2 + 1);
        ada.Wait(1);
        bo.Client.SetPaused(false);
        bo.WaitForText("50%", 1200);
        bo.Strike(Boss(bo)!, Boss(bo)!.a_iMaxHP / 5);
        bo.Wait(1);

        bo.Client.SetPaused(true);
        ada.Wait(1);
        ada.Strike(Boss(ada)!);
        ada.WaitFor(() => Counted(ada) == 1, 2400, Player.FightFrame);
        scenario.AdvanceTo(12, 55);
        ada.Wait(3);
        bo.Client.SetPaused(false);
        bo.WaitAndTap("exit", 3000);
        Assert.Equal(1, Counted(bo.SettleInTown()));

        static KQ_UnitBase? Boss(Player player) => player.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNull();

        static int Counted(Player player) =>
            player
                .Missions.Missions.Where(one =>
                    one.a_vProgressCondition?.a_vConditionData.a_eConditionType
                    == KQ_MissionConditionType.subjugate_complete
                )
                .Max(one => one.a_iProgressValue);

        Player Join(string nickname)
        {
            var player = scenario.StartHero(level: 20, nickname: nickname, prepare: (hero, _) =>
                Missions.Store(hero.Service.Db, hero.Account, new(TwentyBosses, TwentyBosses, false, false, 0, 0))
            );
            player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
            return player.EnterStage(Trial);
        }
    }

    /// <summary>One player has lost the connection, and another has restarted the game.</summary>
    [Fact]
    public void Players_away_when_a_trial_boss_dies_see_the_same_damage_shares_as_the_others()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        Player[] players =
        [
            .. ((string[])["Ada", "Bo", "Cy"]).Select(name => Join(scenario.StartHero(level: 20, nickname: name))),
        ];
        var (ada, bo) = (players[0], players[1]);
        scenario.Advance(TimeSpan.FromSeconds(61));
        foreach (var (player, percent) in players.Zip([10, 20, 30]))
        {
            player.WaitFor(() => Boss(player) != null, 3000, Player.FightFrame);
            player.Strike(Boss(player)!, (Boss(player)!.a_iMaxHP * percent / 100) + 1);
            player.Wait(0.5f);
        }

        bo.Client.SetPaused(true);
        players[2] = scenario.Restart(players[2], afterCrash: true);

        // Damage beyond the boss's remaining health does not count.
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iHP * 2);
        ada.Wait(8);
        bo.Client.SetPaused(false);
        Join(players[2].ReturnToTown());
        Array.ForEach(players, player =>
            player.WaitFor(() => player.Stage.a_vDicCHARs.Count == 3, 1800, Player.FightFrame)
        );
        ada.Wait(1);
        Assert.All(players, player => Assert.Equal("Ada 49%, Bo 20%, Cy 30%", SharesOn(player)));

        scenario.Advance(TimeSpan.FromMinutes(3));
        Array.ForEach(players, player => player.WaitFor(() => Boss(player) != null, 3000, Player.FightFrame));
        bo.Strike(Boss(bo)!, (Boss(bo)!.a_iMaxHP / 10) + 1);
        bo.Wait(1);
        Assert.All(players, player => Assert.Equal("Ada 0%, Bo 10%, Cy 0%", SharesOn(player)));

        static string SharesOn(Player player)
        {
            var list = (KQ_SubjugatePlayerListCtrl)player.Stage.a_vGamePanel!.a_vSubjugatePlayerListCtrl!;
            return string.Join(
                ", ",
                list.a_vPlayerListCtrl.a_vITEMs.Select(entry =>
                        $"{entry.a_vCharCtrl!.m_strNickName} {entry.m_vItemLables![(int)LabelKind.contribute]!.Text}"
                    )
                    .Append($"{player.Account.a_strNickName} {list.m_vOwnShare.Text}")
                    .Order()
            );
        }

        static Player Join(Player player)
        {
            player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
            return player.EnterStage(Trial);
        }
    }

    [Fact]
    public void A_trial_follows_its_schedule_and_its_drops_are_collected_in_town()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(11, 50);
        var (ada, bo) = (scenario.StartInTown("Ada", 20), scenario.StartInTown("Bo", 20, slot: 1));
        ada.OpenContent("valor", TrialMenu).CloseHelp("suppression.html").WaitForText("Opens at 12:00");
        ada.Picture("trial_closed");
        scenario.AdvanceTo(12);
        ada.WaitFor(() => ada.CanTap("trialStart"));
        ada.Enters(Trial, () => ada.Tap("trialStart"));
        bo.OpenContent("valor", TrialMenu).CloseHelp("suppression.html").WaitFor(() => bo.TextOf("players") == "1");
        scenario.Advance(TimeSpan.FromSeconds(61));
        bo.WaitFor(() => bo.Find("boss0") != null);
        bo.Picture("trial_open");
        bo.Enters(Trial, () => bo.Tap("trialStart"));

        SlayBoss(ada, bo);
        ada.Picture("trial_stage");
        ada.Back();
        ada.Picture("trial_pause");
        ada.WaitAndTap("exit");
        long odinHeld = ada.SettleInTown().Account.a_lOdin;
        Collect(ada, "free", "Collect now?", tokens: 30);

        ada.OpenContent("valor", TrialMenu).Enters(Trial, () => ada.Tap("trialStart"));
        scenario.Advance(TimeSpan.FromMinutes(3));
        SlayBoss(ada, bo);
        ada.Back();
        ada.WaitAndTap("exit");
        Collect(ada.SettleInTown(), "button", "Collect for 10 Odin?", tokens: 60);
        Assert.Equal(odinHeld - 10, ada.Account.a_lOdin);

        // Drops that are left when the trial closes arrive by mail, even if the drop list and its confirmation are
        // open.
        long collector = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            DropStore.Add(service, collector, StageRun.FindStageData(Trial)!, ancient_token, 5)
        );
        ada.WaitAndTap("valorRewards");
        ada.WaitAndTap("button");
        ada.WaitForText("Collect for 10 Odin?");
        scenario.AdvanceTo(12, 55);
        ada.WaitFor(() => ada.Shows("Defeat the boss to earn rewards.") && !ada.Shows("Collect for 10 Odin?"));
        bo.WaitFor(() => bo.Stage.a_vResultUI.Exists(), 3000);
        bo.Picture("trial_end", 1.5f);
        bo.Back();
        bo.SettleInTown().AssertInSync();
        long account = bo.Account.a_lSerialNO;
        Assert.Contains(scenario.InService(service => Mailbox.GetMails(service, account)), mail =>
            mail is { Resource: ancient_token, Count: 60 }
        );
        var log = bo.Ask(() => KQ_ChattingMGR.a_inst.a_vChatLog.Select(line => line.a_strMSG).ToList());
        string[] parts = ["Trial of Valour is open!", "New boss in ", "Boss gone from ", "Trial of Valour is over"];
        Assert.All(parts, part => Assert.Contains(log, line => line.Contains(part)));
    }

    [Fact]
    public void Collected_drops_appear_after_the_next_load_if_the_reply_was_lost()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        var ada = scenario.StartInTown("Ada", 20);
        long collector = ada.Account.a_lSerialNO;
        scenario.InService(service =>
            DropStore.Add(service, collector, StageRun.FindStageData(Trial)!, ancient_token, 30)
        );
        ada.WaitAndTap("valorRewards");
        ada.WaitAndTap("free");
        ada.LoseAnswer(scenario.Faults, KQ_API.kq_load_resource, () => ada.Agree("Collect now?"));
        ada.Agree("Drops collected.");
        Assert.Equal(30, ada.LoadAgain().Account.GetResources(ancient_token));
    }

    [Fact]
    public void A_disconnect_as_a_trial_boss_dies_does_not_cost_the_reward()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        var bo = scenario.StartInTown("Bo", 20, slot: 1).EnterStage(Trial);
        scenario.Advance(TimeSpan.FromSeconds(61));
        bo.WaitFor(() => Boss(bo) != null, 2000);

        // The room has counted Bo's hit, but the reply is lost, and no other player has seen the hit.
        scenario.Faults.Delay = TimeSpan.FromSeconds(1);
        bo.Strike(Boss(bo)!, Boss(bo)!.a_iMaxHP * 61 / 100);
        bo.Wait(0.75f);
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        scenario.Faults.Delay = TimeSpan.Zero;
        bo.WaitForText("60%");

        var ada = scenario.StartInTown("Ada", 20).EnterStage(Trial);
        ada.WaitFor(() => Boss(ada) != null, 2000);
        scenario.Service.RoomServer.Disconnect(bo.Account.a_lSerialNO, GROUP_TYPE.GAME_ROOM);
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iHP);

        bo.WaitFor(() => bo.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(ancient_token) == 30);
    }

    /// <summary>
    /// The client disappears without notice, and is the only one that the room has asked to spawn the boss.
    /// </summary>
    [Fact]
    public void A_trial_boss_spawns_even_if_the_client_that_should_spawn_it_has_crashed()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        var ada = scenario.StartHero(level: 20, nickname: "Ada").EnterStage(Trial);
        var bo = scenario.StartHero(level: 20, nickname: "Bo").EnterStage(Trial);
        bo.Wait(2);
        scenario.Advance(TimeSpan.FromSeconds(61));
        scenario.Service.RoomServer.Disconnect(ada.Account.a_lSerialNO);
        scenario.Kill(ada);
        bo.WaitFor(() => Boss(bo) != null, 900, Player.FightFrame, "the boss");
    }

    [Fact]
    public void A_trial_boss_spawns_even_if_the_only_player_is_asleep_at_that_moment()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        scenario.AdvanceTo(12);
        var ada = scenario.StartHero(level: 20, nickname: "Ada").EnterStage(SecondTrial);
        ada.Wait(2);
        ada.Client.SetPaused(true);
        ada.Wait(1);
        scenario.Advance(TimeSpan.FromSeconds(61));
        ada.Client.SetPaused(false);
        ada.WaitFor(
            () => ada.Stage.a_dicUNIT.Values.Any(unit => unit.OrNull()?.a_vSpawnData?.a_eSquad == KQ_Squad.Boss),
            1800,
            Player.FightFrame,
            "the boss"
        );
    }

    [Fact]
    public void A_trial_that_ends_while_the_computer_sleeps_can_be_left()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var ada = scenario.StartHero(level: 30, nickname: "Ada").EnterStage(Trial);
        ada.WaitFor(() => ada.CanTap("pause"));
        scenario.AdvanceTo(10, 56);
        ada.Client.SetPaused(true);
        scenario.Lockstep.Deliver(0);
        ada.Client.SetPaused(false);

        ada.WaitAndTap("exit", 3000);

        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI), Player.FramesToAScene);
    }

    [Fact]
    public void A_single_hero_of_the_trials_level_kills_its_boss_in_time()
    {
        scenario = new(setup: new ServiceSetup { Timetable = true });
        var ada = scenario.StartInTown("Ada", 16).EnterStage(Trial);
        ada.Fight(() => ada.Stage.a_vMainChar!.a_iMonsterKILL > 20, 120);
        scenario.Advance(TimeSpan.FromMinutes(1));
        ada.Fight(() => ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex > 0 || ada.Stage.a_vResultUI.Exists(), 600);
        Assert.False(ada.Stage.a_vResultUI.Exists());
    }

    [Fact]
    public void Players_in_a_live_raid_room_receive_room_guild_and_channel_chat()
    {
        scenario = new();
        var (ada, bo, cy) = (Enter("Ada"), Enter("Bo"), Enter("Cy"));
        ada.GatherForRaid();
        bo.GatherForRaid().WaitForText("Ada");
        (GROUP_TYPE Group, string Words)[] lines =
        [
            (GROUP_TYPE.GAME_ROOM, "to the room"),
            (GROUP_TYPE.CHAT_GUILD, "to the guild"),
            (GROUP_TYPE.CHAT_CHANNEL, "from the town"),
        ];
        foreach (var (group, words) in lines)
        {
            var speaker = group == GROUP_TYPE.CHAT_CHANNEL ? cy : ada;
            speaker.Ask(() => KQ_ChatCtrl.SendChat(group, words, SHOW_TYPE.None, 0, SHOW_KIND.Count));
            ada.WaitFor(() => ada.HasRead(words));
            bo.WaitFor(() => bo.HasRead(words));
        }

        Player Enter(string name) =>
            scenario.StartInTown(name, 35, prepare: (hero, _) =>
                Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawnwatch")
            );
    }

    [Fact]
    public void The_question_to_start_with_two_players_closes_when_one_leaves()
    {
        scenario = new();
        var (ada, bo) = (
            scenario.StartInTown("Ada", 35).GatherForRaid(),
            scenario.StartInTown("Bo", 35, slot: 1).GatherForRaid()
        );
        ada.WaitForText("Bo");
        ada.Tap("startRaid");
        ada.WaitForText("Start the raid with 2 players?");
        bo.Back();
        bo.SettleInTown();
        Assert.True(ada.Hides("text_key_ui_rtraid_start_ask_02"));
    }

    private static KQ_UnitBase? Boss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(TrialBoss).OrNull() is { } boss && !boss.IsDie() ? boss : null;

    private static void SlayBoss(Player ada, Player bo)
    {
        ada.WaitFor(() => Boss(ada) != null && Boss(bo) != null, 2000);
        bo.Strike(Boss(bo)!, Boss(bo)!.a_iMaxHP * 305 / 1000);
        ada.WaitForText("30%");

        // Every new boss switches to its stronger attacks at half health.
        Assert.Equal((0, 0), (Boss(ada)!.a_iAI, Boss(bo)!.a_iAI));
        bo.Strike(Boss(bo)!, Boss(bo)!.a_iMaxHP / 4);
        ada.WaitFor(() => (Boss(ada)!.a_iAI, Boss(bo)!.a_iAI) == (1, 1));
        ada.Strike(Boss(ada)!, Boss(ada)!.a_iHP);
        ada.WaitFor(() => ada.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(ancient_token) == 30);
    }

    private static void Collect(Player player, string button, string question, int tokens)
    {
        player.WaitAndTap("valorRewards");
        player.WaitFor(() => player.CanTap(button));
        player.Picture($"drops_{button}");
        player.Tap(button);
        player.Agree(question);
        player.Agree("Drops collected.");
        player.WaitFor(() => player.Account.GetResources(ancient_token) == tokens);
        player.AssertInSync();
    }
}

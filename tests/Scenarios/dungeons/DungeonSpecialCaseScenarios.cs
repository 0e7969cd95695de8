using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Tests special cases in dungeons: bonuses, searches, deaths and bosses that nobody kills.</summary>
public sealed class DungeonSpecialCaseScenarios : IDisposable
{
    private const int Trial = StageIds.Trial;
    private const int Boss = 10301;

    private readonly Scenario scenario = new(setup: new ServiceSetup { Timetable = true, Residents = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_bonus_event_doubles_Halcons_and_a_raid_buff_raises_tower_tributes()
    {
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, _) =>
            Buffs.Start(hero, (int)KQ_BuffID.RealTimeRaid4)
        );
        var today = KQ_DayDungeonCtrl.GetElementType(ada.Account.GetCharacterDB()!.GetTodayReward());
        long held = ada.Account.GetResources(fire_halcon + (int)today);
        ada.OpenContent("daily", "day_dungeon_prepare_popup").CloseHelp("daily.html");
        Array.ForEach(["easy", "dailyElements", today.ToString().ToLowerInvariant(), "dailyRate", "rate1"], name =>
            ada.WaitAndTap(name)
        );
        ada.Picture("daily_hot");
        ada.Enters(StageIds.DailyDungeon + 100 * (int)today, () => ada.WaitAndTap("dailyStart"))
            .Win()
            .Picture("daily_hot_result");
        ada.Tap("buyHalcons");
        ada.RunTo(KQ_Constant.m_strSceneShop).SettleInShop().Picture("daily_shop");
        Assert.InRange(ada.Account.GetResources(fire_halcon + (int)today) - held, 16, 24);

        ada.Back();
        ada.RunTo(KQ_Constant.m_strSceneTown)
            .SettleInTown()
            .OpenContent("kaya", "tower_of_kaya_prepare_popup")
            .CloseHelp("kaya.html");
        ada.Picture("tower_buff");
        long tribute = ada.Account.GetResources(ancient_bless);
        float bonus = ada
            .Account.GetCharacterDB()!
            .a_vBuffCMD.GetTotalBuffOptionRate(KQ_BuffOptionType.kaya_reward, KQ_StageType.count);
        ada.Enters(StageIds.TowerFloor, () => ada.Press(Key.Enter));
        ada.Stage.a_vMainChar!.SetHP(0);
        ada.Stage.a_vMainChar.Start(ada.Stage.a_vMainChar.OnDIE());
        ada.WaitAndTap("giveUp");
        ada.Picture("tower_failed", 1);
        ada.Enters(StageIds.TowerFloor, () => ada.WaitAndTap("againFloor")).Win().Picture("tower_buff_result");
        ada.Tap("lobby");
        ada.SettleInTown().AssertInSync();
        Assert.True(bonus > 0);
        Assert.Equal(46 + (int)(46 * bonus / 100), ada.Account.GetResources(ancient_bless) - tribute);
    }

    [Fact]
    public void Residents_can_be_found_by_name_and_fight_as_raid_companions()
    {
        const string LevelOfOther = "Lv. 20";
        string name = "";
        var ada = scenario.StartInTown("Ada", 24, prepare: (hero, _) =>
        {
            var resident = Residents.GetHeroes(hero.Service, 1).MinBy(one => Math.Abs(one.Level - 14))!;
            var costume = Costumes.Grant(resident, Costumes.KindsFor(resident)[0]);
            hero.Service.Db.Execute($"UPDATE costume SET worn = 1 WHERE guid = {costume.a_lGUID}");
            Friends.AddFriendship(hero.Service, resident.Account, hero.Account);
            name = hero.Service.Db.QueryScalar<string>(
                $"SELECT nickname FROM account WHERE serial = {resident.Account}"
            )!;
        });
        ada.OpenContent("raid", "popup_raid_select").Tap("partyRaid");
        ada.CloseHelp("raid.html").WaitAndTap("card0");
        ada.WaitAndTap("raidCompanion1");
        ada.WaitForText(name);
        Search("Ada").Agree(ada.Ask(() => Localization.Get("text_key_ui_cant_find_myname")));
        Search("Nobody").Agree(ada.Ask(() => Localization.Get("text_key_ui_impossible_by_this_name")));
        Search(name).Picture("raid_search");
        Assert.False(ada.Shows(LevelOfOther));
        ada.TapInRow("Friend", "invite");
        ada.WaitAndTap("raidCompanion2");
        ada.Wait(1);
        ada.TapInRow(LevelOfOther, "look");
        ada.Picture("raid_helper", 1);
        ada.Back();
        ada.Wait(0.5f);
        ada.TapInRow(LevelOfOther, "invite");

        ada.Enters(StageIds.Raid, () => ada.Press(Key.Enter)).Win().Picture("raid_won", 0);
        var friend = ada.Stage.GetBotChar(0)!.a_vCharacterDB!;
        Assert.Contains(friend.GetActiveCharSLOTSKILLs()!, skill => skill != null);
        Assert.Contains(friend.a_vCOSTUMEITEMs, costume => costume.IsEquip(friend) == KQ_EquipType.currentslot);
        Assert.InRange(ada.Stage.a_vGamePanel!.a_fRaidContribution.Sum(), 0.97f, 1.001f);
        Assert.All([0, 1], slot =>
            Assert.True(ada.Stage.GetBotChar(slot)!.Owner.Position.Z > ada.Stage.a_vMainChar!.Owner.Position.Z)
        );

        Player Search(string text)
        {
            ada.WaitAndTap("name");
            ada.Type(text);
            ada.Tap("search");
            return ada;
        }
    }

    [Fact]
    public void A_locked_raid_names_the_raid_that_unlocks_it()
    {
        var ada = scenario.StartInTown("Ada", 24);
        ada.OpenContent("raid", "popup_raid_select").Tap("partyRaid");
        ada.CloseHelp("raid.html").WaitAndTap("level1");
        ada.Tap("raidStart");
        ada.WaitForText("Clear The Warlord's Den first.");
    }

    [Fact]
    public void A_raid_is_not_lost_while_a_companions_revival_is_being_paid_for()
    {
        var ada = scenario.StartInTown("Ada", 20, prepare: (hero, _) =>
        {
            Veterans.CreateHero(hero.Service, hero.Account, 15, slot: 1);
            Characters.SelectHero(hero);
            Friends.AddFriendship(
                hero.Service,
                Veterans.CreatePlayer(hero.Service, "Brynn", 25, "elsewhere", slot: 2).Account,
                hero.Account
            );
        });
        ada.OpenContent("raid", "popup_raid_select").Tap("partyRaid");
        ada.CloseHelp("raid.html").WaitAndTap("card0");
        foreach (var (seat, name) in new[] { ("raidCompanion1", "Brynn"), ("raidCompanion2", "Lv. 15") })
        {
            ada.WaitAndTap(seat);
            ada.WaitForText(name);
            ada.Wait(1);
            ada.TapInRow(name, "invite");
        }

        ada.Enters(StageIds.Raid, () => ada.Press(Key.Enter)).Wait(2);
        var companions = new[] { ada.Stage.GetBotChar(0)!, ada.Stage.GetBotChar(1)! };
        Array.ForEach(companions, Fell);
        scenario.Faults.Fail(KQ_API.kq_bot_rivival, Fault.Refused, 2);
        ada.WaitAndTap("revive");
        ada.WaitForBox("text_key_error_connect");
        Fell(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => ada.Stage.a_vResultUI is { HasFailed: true }, 1200);
        ada.Wait(5);

        ada.TapButton("text_key_ui_popup_retry");
        ada.WaitFor(() => Array.Exists(companions, one => !one.IsDie()));
        ada.Wait(1);
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_pve_stage_result));

        static void Fell(KQ_CharacterCtrl hero)
        {
            hero.SetHP(0);
            hero.Start(hero.OnDIE());
        }
    }

    [Fact]
    public void Trial_bosses_leave_if_they_live_too_long_and_give_rewards_in_every_channel()
    {
        var ada = scenario.StartInTown("Ada", 30, prepare: (hero, _) =>
            Buffs.Start(hero, (int)KQ_BuffID.RealTimeRaid3)
        );
        ada.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        float bonus = ada
            .Account.GetCharacterDB()!
            .a_vBuffCMD.GetTotalBuffOptionRate(KQ_BuffOptionType.subjugate_reward, KQ_StageType.count);
        scenario.InService(service =>
            service.Db.Execute($"INSERT INTO war_holder SELECT 1, 1, min(id), 1 FROM guild WHERE world = 1")
        );
        ada.OpenContent("valor", "subjugate_prepare_popup").CloseHelp("suppression.html");
        string holder = KQ_GuildTerritoryMapData.Find(1)!.Holder!.a_strGuildName;
        ada.WaitForText(holder);
        ada.Picture("trial_held");
        ada.Enters(Trial, () => ada.Tap("trialStart")).WaitForText($"held by {holder}");
        ada.Picture("trial_entrance");

        Await(TimeSpan.FromMinutes(1), boss: true);
        Await(TimeSpan.FromMinutes(10), boss: false);
        Await(TimeSpan.FromMinutes(3), boss: true);
        Await(TimeSpan.FromMinutes(10), boss: false);
        Assert.Empty(ada.Stage.a_vReinforceMaterialData!.a_DicLog);
        ada.WaitAndTap("channel");
        ada.WaitForText("Channel 2");
        ada.TapInRow("Channel 2");
        ada.Picture("trial_channels");
        ada.Enters(Trial, () => ada.Press(Key.Enter)).WaitForText("Channel 2");
        Await(TimeSpan.FromMinutes(3), boss: true);
        ada.Picture("trial_boss", 2);
        ada.Strike(LivingBoss(ada)!);
        int tokens = (int)MathF.Round(30 + 30 * bonus / 100);
        ada.WaitFor(() => ada.Stage.a_vReinforceMaterialData!.a_DicLog.GetValueOrDefault(ancient_token) == tokens);
        Assert.True(tokens > 30);
        ada.Picture("trial_drops");
        ada.Stage.OnCS_MONITEMDROP_ACK(WithTicket(ada.Stage.a_vReinforceMaterialData!.a_iReceiveIndex));
        ada.WaitAndTap("chest");
        ada.Picture("trial_chest", 2.5f);
        ada.Back();

        ada.Strike(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => ada.CanTap("revive"));
        ada.Picture("trial_death");
        ada.Tap("revive");
        ada.WaitFor(() => !ada.Stage.a_vMainChar!.IsDie() && !ada.Stage.a_vResultUI.Exists());
        ada.Wait(6);
        ada.Strike(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 1500, Player.FightFrame);
        ada.SettleInTown().AssertInSync();
        ada.WaitAndTap("valorRewards");
        ada.WaitFor(() => ada.CanTap("free"));
        ada.Picture("trial_buff_drops");
        ada.Back();

        ada.EnterStage(Trial).Wait(1);
        ada.Strike(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => ada.CanTap("revive"));
        scenario.AdvanceTo(10, 55);
        ada.WaitFor(() => !ada.CanTap("revive") && ada.CanTap("exit"), 2000);
        ada.Picture("trial_end_fallen", 1.5f);
        ada.Tap("exit");
        ada.SettleInTown().AssertInSync();

        void Await(TimeSpan time, bool boss)
        {
            scenario.Advance(time);
            ada.WaitFor(() => LivingBoss(ada) != null == boss, 2000);
            ada.Wait(boss ? 0 : 5);
        }
    }

    [Fact]
    public void Players_in_a_live_raid_can_revive_three_times_and_then_return_to_town()
    {
        var ada = scenario.StartInTown("Ada", 25, prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn")
        );
        scenario.StartInTown("Bo", 25, prepare: (hero, _) => Guilds.JoinOrCreate(hero.Service, hero.Account, "Dawn"));
        ada.OpenContent("raid", "popup_raid_select").Tap("liveRaid");
        ada.RunTo(KQ_Constant.m_strSceneRTRaid).WaitFor(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady());
        ada.WaitAndTap("invitePlayers");
        ada.WaitForText("No one to invite right now.");
        ada.WaitAndTap("guild");
        ada.WaitForText("Bo");
        ada.Picture("live_guild");
        ada.Back();
        ada.WaitAndTap("startRaid");
        ada.Enters(KQ_Constant.m_iREALTIMERAIDSTAGE, () => ada.Agree("alone"))
            .WaitFor(() => KQ_GameMGR.a_fRealTimeRaidStartOldTime == 0);
        ada.Back();
        ada.Picture("live_pause");
        ada.WaitAndTap("resume");
        long odinHeld = ada.Account.a_lOdin;

        for (int death = 0; death < 3; death++)
        {
            ada.Strike(ada.Stage.a_vMainChar!);
            ada.WaitFor(() => ada.CanTap("revive"));
            ada.Back();
            ada.WaitForText("Leave this stage?");
            ada.Back();
            ada.WaitAndTap("revive");
            ada.WaitFor(() => !ada.Stage.a_vMainChar!.IsDie() && !ada.Stage.a_vResultUI.Exists());
        }

        ada.Strike(ada.Stage.a_vMainChar!);
        ada.WaitFor(() => ada.Stage.a_vResultUI.Exists());
        ada.Picture("live_failed", 1.5f);
        Assert.False(ada.CanTap("revive"));
        Assert.True(ada.Hides("text_key_ui_rtr_allies"));
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_SquareUI, 1000, Player.FightFrame);
        ada.SettleInTown().AssertInSync();
        Assert.True(ada.Account.a_lOdin < odinHeld);
    }

    /// <summary>Returns the drop list that the room would send if the boss had also dropped its rare ticket.</summary>
    private static CS_MONITEMDROP_ACK WithTicket(int read)
    {
        List<T> After<T>(T last) => [.. new T[read], last];
        return new()
        {
            lstType = After(601),
            lstCount = After(1),
            lstGain = After(1),
            lstUIType = After<byte>(1),
        };
    }

    private static KQ_UnitBase? LivingBoss(Player viewer) =>
        viewer.Stage.FindUnit<KQ_UnitBase>(Boss).OrNull() is { } boss && !boss.IsDie() ? boss : null;
}

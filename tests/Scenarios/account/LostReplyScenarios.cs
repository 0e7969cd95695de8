using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that a change has the same results if its reply is lost, the player ignores the error and the account is
/// reloaded.
/// </summary>
public sealed partial class LostReplyScenarios : IDisposable
{
    private const int Sword = 100200;
    private const int PaidDraw = 1005;
    private const int Wings = 10002;
    private const int Ripe = Smithing.BaseMaxLevel;
    private const int Perfect = 0;
    private const int Tribute = 50;
    private const int Adventure = 10200;

    /// <summary>
    /// Changes that need a running fight, a match or other players. The tests of those features cover lost replies.
    /// </summary>
    private static readonly HashSet<KQ_API> NotPlayedHere =
    [
        kq_commit_update_mission,
        kq_stage_result_item,
        kq_pve_stage_start,
        kq_1vs1arena_start_payment,
        kq_1vs1arena_win_maintain,
        kq_bot_rivival,
        kq_character_revival,
        kq_guild_save_invite,
        kq_save_stageresource_result,
        kq_guild_plunder_start,
        kq_guild_plunder_result,
        kq_send_gold,
        kq_delete_account,
        kq_costume_mix,
        kq_create_char,
        kq_save_mercenary_point,
    ];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_change_with_a_lost_reply_ends_as_if_the_reply_had_arrived()
    {
        var answered = Play(scenario, losesAnswers: false);
        using var other = new Scenario();
        Assert.Equal(answered, Play(other, losesAnswers: true));

        // Every new call that changes the account needs an example in a method marked with [Change].
        var changing = StepTable
            .Rows.Where(row => row is { Route: StepRoute.Update, Changes: true })
            .Select(row => row.Call);
        var played = answered.Select(state => state.Split(' ')[0]);
        Assert.Empty(changing.Except(NotPlayedHere).Select(CallTable.NameOf).Except(played));
    }

    [Fact]
    public void A_mission_claim_with_a_lost_reply_still_updates_dependent_missions()
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                long today = hero.Service.Now.Date.Ticks;
                Hold(
                    hero,
                    new(101, 101, false, false, today, 0),
                    new(102, 102, true, false, today, 100),
                    new(2001, 2001, true, true, 0, 0),
                    new(2002, 2002, true, false, 0, 1230),
                    new(2003, 2003, false, false, 0, 0),
                    new(102000, 10001, true, false, 0, 4)
                );
            }
        );
        foreach (long guid in (long[])[102, 2002, 102000])
        {
            player.LoseAnswer(scenario.Faults, kq_mission_getreward, () =>
                player.Account.Start(
                    player.Account.DoAPI_MISSION_GETREWARD(
                        player.Missions.GetMission(guid)!,
                        KQ_MissionData.NoElement,
                        () => { }
                    )
                )
            );
            player.LoadAgain();
        }

        var exploration = player.Missions.GetMission(102000)!;
        Assert.Equal(1, player.Missions.GetMission(daily, 101)!.a_iProgressValue);
        Assert.Equal(1230, player.Missions.GetMission(loop, 2003)!.a_iProgressValue);
        Assert.Equal(
            (1, false, false),
            (exploration.a_iProgressValue, exploration.a_bComplete, exploration.a_bRewarded)
        );
        player.AssertInSync();
    }

    [Fact]
    public void A_raid_started_again_after_a_lost_reply_costs_one_key_and_counts_once()
    {
        const int raid = StageIds.Raid,
            card = 103000,
            tries = 2101;
        var player = scenario.StartInTown(level: 50, prepare: (hero, _) =>
            Hold(hero, new StoredMission(tries, tries, false, false, 0, 0))
        );
        long keys = player.Account.GetResources(KQ_ResourceType.raid_key);

        player.LoseAnswer(scenario.Faults, kq_pve_stage_start, () => player.Account.Start(Enter())).LoadAgain();
        player.Run(Enter());

        Assert.Equal(
            (keys - 1, 1),
            (player.Account.GetResources(KQ_ResourceType.raid_key), player.Missions.GetMission(tries)!.a_iProgressValue)
        );
        player.AssertInSync();

        IEnumerator Enter() =>
            player.Account.DoAPI_PVE_STAGE_START(
                raid,
                KQ_ShopGoodsType.item,
                card,
                false,
                new Callback(player.Town, nameof(KQ_UIBase.ResetLoginErrorUI))
            );
    }

    [Fact]
    public void A_raid_key_is_refunded_if_the_start_reply_is_lost_and_a_live_raid_is_played()
    {
        var player = scenario.StartInTown(level: 50);
        long keys = player.Account.GetResources(KQ_ResourceType.raid_key);
        player
            .LoseAnswer(scenario.Faults, kq_pve_stage_start, () =>
                player.Account.Start(
                    player.Account.DoAPI_PVE_STAGE_START(
                        StageIds.Raid,
                        KQ_ShopGoodsType.item,
                        103000,
                        false,
                        new Callback(player.Town, nameof(KQ_UIBase.ResetLoginErrorUI))
                    )
                )
            )
            .LoadAgain();
        player.GatherForRaid().Tap("startRaid");
        player.Enters(KQ_Constant.m_iREALTIMERAIDSTAGE, () => player.Agree("alone"));
        player.Wait(15);
        player.Back();
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.LeaveStage();
        Assert.Equal(keys, player.Account.GetResources(KQ_ResourceType.raid_key));
        player.AssertInSync();
    }

    [Fact]
    public void Players_in_town_see_gear_changes_after_a_lost_reply_and_a_reload()
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var character = ada.Account.GetCharacterDB()!;
        var (ring, id) = (character.GetGearItem(KQ_EquipPart.ring)!, ada.Account.a_lSerialNO);
        ada.WaitFor(() => Seen(bo, id) != null);
        Assert.NotNull(Seen(bo, id)!.GetGearItem(KQ_EquipPart.ring));

        ada.LoseAnswer(scenario.Faults, kq_item_equip, () =>
            ada.Account.Start(ada.Account.DoAPI_ITEM_EQUIP(true, 0, ring.a_lGUID))
        );
        ada.LoadAgain();
        bo.WaitFor(() => Seen(bo, id) is { } seen && seen.GetGearItem(KQ_EquipPart.ring) == null);
    }

    [Fact]
    public void Joining_a_guild_with_a_lost_reply_opens_its_chat_and_shows_its_name_in_town()
    {
        var host = scenario.StartInTown("Bo", prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, Founded)
        );
        var ada = scenario.StartInTown("Ada", 30);
        var (guild, id) = (host.Account.a_vGuildPersonalInfo.a_iGuildNo, ada.Account.a_lSerialNO);
        ada.LoseAnswer(scenario.Faults, kq_guild_save_invite, () =>
            ada.Account.Start(ada.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, null))
        );
        ada.LoadAgain();
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        ada.AssertInSync();
        host.WaitFor(() => host.Town.FindCHAR(id)?.m_strGuildName == Founded);
    }

    [Fact]
    public void Gold_sent_with_a_lost_reply_is_paid_once_and_arrives_once()
    {
        const int sum = 10_000;
        var (ada, bo) = (scenario.StartInTown("Ada", 80), scenario.StartInTown("Bo"));
        var (before, receiver) = (ada.Account.a_lGold, bo.Account.a_lSerialNO);
        ada.LoseAnswer(scenario.Faults, kq_send_gold, () =>
            ada.Account.Start(
                ada.Account.DoAPI_SEND_GOLD(
                    KQ_MailType.Exchange_FeePayment,
                    "",
                    receiver,
                    "",
                    "",
                    (int)gold,
                    0,
                    sum,
                    0,
                    null
                )
            )
        );
        ada.LoadAgain();
        ada.AssertInSync();
        Assert.Equal(before - sum, ada.Account.a_lGold);
        bo.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);
        bo.Run(bo.Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_LOAD_MAIL, null));
        Assert.Single(
            bo.Ask(() => KQ_MailMGR.a_inst.a_vMail.FindAll(mail => mail.a_eMailType == KQ_MailType.Exchange_FeePayment))
        );
        bo.AssertInSync();
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Giving_up_on_a_new_hero_after_a_lost_reply_keeps_the_current_hero_selected(bool loadsBeforeHeLeaves)
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 20);
        player.SignIn().LoseAnswer(scenario.Faults, kq_create_char, () => player.Choose("saber").Tap("start"));
        player.Wait(0.5f);
        if (loadsBeforeHeLeaves)
            player.LoadAgain();
        player.Back();
        player.SettleInTown();
        if (!loadsBeforeHeLeaves)
            player.LoadAgain();

        Assert.Equal((0, 20), (player.Account.a_btSlotIndex, player.Account.GetCharacterDB()!.a_iLevel));
        Assert.Equal(1, player.Town.a_vMainChar!.a_vCharacterDB!.a_vClassData!.a_iID);
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() =>
            Scenes.Current == KQ_Constant.m_strSceneTown && !KQ_ResMGR.a_inst.a_bIsSwitching
        );
        Assert.Equal(20, player.Account.GetCharacterDB()!.a_iLevel);
    }

    /// <summary>Makes all changes in order, and returns the state of the account after each change.</summary>
    private static List<string> Play(Scenario scenario, bool losesAnswers)
    {
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 30, prepare: Equip);
        long account = player.Account.a_lSerialNO;

        // Count the mission progress that a player would have made on the way to this level.
        var character = player.Account.GetCharacterDB()!;
        player.Missions.AddLevelReached(character);
        player.Missions.AddStars(character, character.GetStageDB(Adventure)!.a_vStageData!);
        player.Missions.ProgressMission();
        player.Run(player.Account.DoAPI_MISSIONS_UPDATE(null));
        List<string> states = [State()];
        foreach (var (call, change) in Changes(player).Concat(FurtherChanges(player)))
        {
            // Use the same random seed with and without lost replies.
            scenario.Rig(() =>
            {
                KQ_Util.RandomSeed(1);
                return true;
            });
            if (losesAnswers)
                player.LoseAnswer(scenario.Faults, call, () => player.Account.Start(change())).LoadAgain();
            else
                player.Run(change());
            player.Run(player.Account.DoAPI_MISSIONS_UPDATE(null));
            player.Idle();
            player.AssertInSync();
            states.Add($"{CallTable.NameOf(call)} {State()} offers:{KQ_ShiftItemMGR.a_inst.FoundSerials}");
        }

        return states;

        string State() =>
            scenario.InService(service =>
            {
                KQ_ResourceType[] kinds =
                [
                    gold,
                    odin,
                    costume_stone,
                    ancient_change_ticket,
                    mysterybox_key,
                    .. Enumerable.Range(0, 5).Select(kind => fire_halcon + kind),
                ];
                var ledger = new Ledger(service, account, "");
                return string.Join(
                    ' ',
                    [
                        .. kinds.Select(kind => $"{kind}:{ledger.AmountOf(kind)}"),
                        $"items:{Hero.GetAll(service, account).Sum(hero => Items.RowsOf(hero).Count)}",
                        .. Missions
                            .Load(service.Db, account)
                            .Where(one => one.Progress > 0)
                            .Select(one => $"{one.Id}:{one.Progress}{one.Complete}"),
                    ]
                );
            });
    }

    private static void Equip(Hero hero, Ledger ledger)
    {
        foreach (int level in (int[])[1, 2, Ripe, Ripe, Ripe, Ripe, Ripe, 3])
            Give(level, KQ_ItemGradeType.normal);
        Give(Perfect, KQ_ItemGradeType.imperishability);
        Give(Perfect, KQ_ItemGradeType.imperishability);
        ledger.Pay(gold, 50_000_000);
        ledger.Pay(odin, 10_000);
        for (int element = 0; element < 5; element++)
            ledger.Pay(fire_halcon + element, 10_000);
        foreach (
            var (type, amount) in Reinforcement.GetPrice(KQ_ReinforceCostType.normal, KQ_ReinforceData.GetData(1)!)
        )
        {
            ledger.Pay(type, amount);
        }
        ledger.SendMail(new Mail("text_key_mail_friendship", gold, 5000));
        Hold(hero, new StoredMission(102000, 10001, true, false, 0, 4));
        var force = hero.Record.a_vAncientForce!;
        force.a_eRegPart = AncientSets.AllParts;
        for (int material = 0; material < force.a_lResources.Length; material++)
            force.a_lResources[material] += (int)force.GetMissingAmount(material);

        // The player adds the missing material during the test.
        force.a_lResources[0] -= Tribute;
        ledger.Pay(AncientSets.FindLiberationCosts(force.a_iSetGroupID)!.a_eMaterialIDs[0], Tribute);
        EquipFurther(hero, ledger);

        void Give(int level, KQ_ItemGradeType grade)
        {
            var piece = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, grade);
            piece.a_iUpgrade = level == Perfect ? piece.a_iMaxUpgrade : level;
            ledger.GrantItem(hero, piece);
        }
    }

    private static IEnumerable<(KQ_API Call, Func<IEnumerator> Change)> Changes(Player player)
    {
        var account = player.Account;
        KQ_CharacterDB Character() => account.GetCharacterDB()!;
        long[] Swords(int level) =>
            [
                .. Character()
                    .a_vITEMs.Where(item => item.a_vItemData!.a_iID == Sword && item.a_iUpgrade == level)
                    .Select(item => item.a_lGUID),
            ];
        long[] PerfectSwords() =>
            [
                .. Character()
                    .a_vITEMs.Where(item => item.a_eGrade == KQ_ItemGradeType.imperishability)
                    .Select(item => item.a_lGUID),
            ];
        (KQ_CharSkillBase Skill, byte Stat) Raisable() =>
            (
                from skill in Character().a_dicSKILLs.Values
                where skill.a_IsLearning
                from stat in Enumerable.Range(0, skill.a_iSkillLevel?.Length ?? 0)
                where
                    skill.StatAt(stat) != SkillRules.UnusedStat
                    && skill.GetSkillLevel(stat) < skill.GetMaximumLevel()
                    && skill.CalcStatCanLearning(stat, Character().a_iLevel)
                select (skill, (byte)stat)
            ).First();

        yield return (kq_item_grow, () =>
            account.DoAPI_ITEM_GROW(false, false, Swords(2)[0], 1, [Swords(1)[0], .. new long[Growth.MaxMaterials - 1]])
        );
        yield return (kq_item_mix, () => account.DoAPI_ITEM_MIX(Swords(Ripe)[0], Swords(Ripe)[1]));
        yield return (kq_item_advance, () => account.DoAPI_ITEM_ADVANCE(Swords(Ripe)[0]));
        yield return (kq_shop_purchase, () => account.DoAPI_SHOP_PURCHASE(PaidDraw, null));
        yield return (kq_mystery_reward, () =>
            account.DoAPI_MYSTERY_LOAD_REWARD(KQ_MysteryBoxCtrl.FindShopEntry(KQ_MysteryBoxPriceType.Odin)!.a_iID)
        );
        yield return (kq_mail_getreward, () =>
        {
            KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail);
            return account.DoAPI_MAIL_GETREWARD(null, null);
        });
        yield return (kq_mission_getreward, () =>
            account.DoAPI_MISSION_GETREWARD(player.Missions.GetMission(102000)!, KQ_MissionData.NoElement, () => { })
        );
        yield return (kq_save_resource_ancient, () =>
            account.DoAPI_SAVE_RESOURCES_ANCIENT(Character().a_vAncientForce!.a_iSetGroupID, [Tribute, 0, 0], null)
        );
        yield return (kq_save_liberate_ancient, () =>
            account.DoAPI_SAVE_LIBERATE_ANCIENT(Character().a_vAncientForce!.a_iSetGroupID, null)
        );
        yield return (kq_inven_levelup, () => account.DoAPI_INVEN_LEVELUP(null));
        yield return (kq_item_rate_mix, () =>
            account.DoAPI_ITEM_RATE_MIX(Swords(Ripe)[0], Swords(Ripe)[1], useSafe: true)
        );
        yield return (kq_item_trans, () => account.DoAPI_ITEM_TRANS(PerfectSwords()[0], PerfectSwords()[1]));
        yield return (kq_reinforce, () =>
        {
            var (first, second, back) = Reinforcement.GetTicketParameters(KQ_ReinforceCostType.normal);
            return account.DoAPI_REINFORCE(PerfectSwords()[0], first, second, back);
        });
        yield return (kq_item_lock, () =>
            account.DoAPI_ITEM_LOCK(null, null, (KQ_GearItem)account.GetItem(PerfectSwords()[0])!)
        );
        yield return (kq_item_sell, () =>
            account.DoAPI_ITEM_SELL(1, [Swords(3)[0], .. new long[KQ_AccountCtrl.ItemsPerSaleBatch - 1]])
        );
        yield return (kq_item_equip, () =>
            account.DoAPI_ITEM_EQUIP(false, PerfectSwords()[0], Character().GetGearItem(KQ_EquipPart.weapon)!.a_lGUID)
        );
        yield return (kq_item_equip_auto, () =>
            account.DoAPI_ITEM_EQUIP_AUTO(
                string.Join(
                    ',',
                    Enumerable
                        .Range(0, (int)KQ_EquipPart.count)
                        .Select(part => Character().GetGearItem((KQ_EquipPart)part)?.a_lGUID ?? 0)
                )
            )
        );
        yield return (kq_gearset_change, () => account.DoAPI_GEARSET_CHANGE(1, null));
        yield return (kq_skill_statup, () =>
            account.DoAPI_SKILL_STATUP(Raisable().Skill, Raisable().Stat, KQ_AccountCtrl.PayGold, false)
        );
        yield return (kq_costume_purchase, () => account.DoAPI_COSTUME_PURCHASE(Wings, Character(), null));
        yield return (kq_costume_lock, () =>
            account.DoAPI_COSTUME_LOCK(Character().a_vCOSTUMEITEMs[0].a_lGUID, 1, null)
        );
        yield return (kq_costume_lock, () =>
            account.DoAPI_COSTUME_LOCK(Character().a_vCOSTUMEITEMs[0].a_lGUID, 0, null)
        );
        yield return (kq_costume_sell, () =>
            account.DoAPI_COSTUME_SELL([Character().a_vCOSTUMEITEMs[0].a_lGUID], null)
        );
        yield return (kq_character_select, () => account.DoAPI_CHARACTER_SELECT(0, null));
        yield return (kq_save_mini_game, () => account.DoAPI_SAVE_MINI_GAME());
        foreach (var (call, change) in ChangeAttribute.All)
            yield return (call, () => change(player));
    }

    private static KQ_CharacterDB? Seen(Player viewer, long id) => viewer.Town.FindCHAR(id)?.a_vCharacterDB;

    private static void Hold(Hero hero, params StoredMission[] missions) =>
        Array.ForEach(missions, one => Missions.Store(hero.Service.Db, hero.Account, one));
}

using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_MissionType;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests what happens if the reply to a change never arrives: the player ignores the error, and agrees to load the
/// account again when they make the next change.
/// </summary>
public sealed class LostReplyScenarios : IDisposable
{
    private const int Sword = 100200;
    private const int PaidDraw = 1005;
    private const int Adventure = 10200;
    private const string GuildName = "Lanterns";

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_purchase_is_paid_and_delivered_once_and_the_shop_opens_again()
    {
        var player = scenario.StartHero(KQ_Constant.m_strSceneShop, level: 20, prepare: (hero, _) =>
            hero.SetAmount(odin, 1000)
        );
        var shop = KQ_UIBase.a_vCurrentUI;
        int itemsBefore = player.Account.GetCharacterDB()!.a_vITEMs.Count;

        LoseReply(player, kq_shop_purchase, player.Account.DoAPI_SHOP_PURCHASE(PaidDraw, null));
        player.LoadAgain();

        // The draw costs 100 odin.
        Assert.Equal(900, player.Account.a_lOdin);
        Assert.Equal(itemsBefore + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);
        Assert.False(shop.Exists());
        Assert.Equal(KQ_Constant.m_strSceneShop, Scenes.Current);
        player.AssertInSync();
    }

    [Fact]
    public void Claimed_mail_is_paid_once()
    {
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.SetAmount(gold, 0);
                ledger.SendMail(new Mail("text_key_mail_friendship", gold, 5000));
            }
        );

        KQ_MailMGR.a_inst.Select(KQ_MailMGR.a_inst.a_vMail.FindAll(mail => mail.a_iCount == 5000));
        LoseReply(player, kq_mail_getreward, player.Account.DoAPI_MAIL_GETREWARD(null, null));
        player.LoadAgain();

        Assert.Equal(5000, player.Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void A_reinforcement_is_paid_once()
    {
        KQ_GearItem sword = null!;
        var player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 20, prepare: (hero, _) =>
        {
            sword = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.imperishability);
            sword.a_iUpgrade = sword.a_iMaxUpgrade;
            hero.Give(sword);
            hero.SetAmount(ticket_P, 5);
        });

        var (ticket1, ticket2, back) = Reinforcement.GetTicketParameters(KQ_ReinforceCostType.premium);
        LoseReply(player, kq_reinforce, player.Account.DoAPI_REINFORCE(sword.a_lGUID, ticket1, ticket2, back));
        player.LoadAgain();

        // An attempt costs one ticket, and always succeeds at the first level.
        Assert.Equal(4, player.Account.GetResources(ticket_P));
        Assert.Equal(1, ((KQ_GearItem)player.Account.GetItem(sword.a_lGUID)!).a_iReinforce);
        player.AssertInSync();
    }

    [Fact]
    public void A_skill_is_levelled_up_once()
    {
        var player = scenario.StartHero("ui_scene_skill", level: 30);
        var skill = (KQ_CharSkillBase)player.Account.GetCharacterDB()!.GetSKILL((KQ_SkillSLOT)KQ_SkillGroup.Stun)!;
        int levelBefore = skill.GetSkillLevel(0);

        var levelUp = player.Account.DoAPI_SKILL_STATUP(skill, 0, KQ_AccountCtrl.PayGold, false);
        LoseReply(player, kq_skill_statup, levelUp);
        player.LoadAgain();

        var loadedSkill = (KQ_CharSkillBase)player.Account.GetCharacterDB()!.a_dicSKILLs[skill.a_iID];
        Assert.Equal(levelBefore + 1, loadedSkill.GetSkillLevel(0));
        player.AssertInSync();
    }

    [Fact]
    public void An_open_fight_goes_on_and_its_result_is_paid()
    {
        var player = scenario.StartHero(level: 20).EnterStage(Adventure);
        var stage = player.Stage;

        LoseReply(player, kq_use_odin, player.Account.DoAPI_USE_ODIN(50, null));
        player.LoadAgain();
        Assert.Same(stage, player.Stage);

        long goldBefore = player.Account.a_lGold;
        player.Win().LeaveStage();
        Assert.True(player.Account.a_lGold > goldBefore);
        player.AssertInSync();
    }

    [Fact]
    public void The_waiting_room_of_a_raid_cannot_open_again_so_the_player_returns_to_town()
    {
        var player = scenario.StartInTown(level: 50).GatherForRaid();

        LoseReply(player, kq_inven_levelup, player.Account.DoAPI_INVEN_LEVELUP(null));
        player.LoadAgain();

        Assert.Equal(KQ_Constant.m_strSceneTown, Scenes.Current);
        player.AssertInSync();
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
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 50, prepare: (hero, _) =>
            Hold(hero, new StoredMission(tries, tries, false, false, 0, 0))
        );
        long keys = player.Account.GetResources(KQ_ResourceType.raid_key);

        player.LoseAnswer(scenario.Faults, kq_pve_stage_start, () => player.Account.Start(Enter())).LoadAgain();
        player.SettleInTown();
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
    public void Joining_a_guild_with_a_lost_reply_opens_its_chat_and_shows_its_name_in_town()
    {
        var host = scenario.StartInTown("Bo", prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, GuildName)
        );
        var ada = scenario.StartInTown("Ada", 30);
        var (guild, id) = (host.Account.a_vGuildPersonalInfo.a_iGuildNo, ada.Account.a_lSerialNO);
        ada.LoseAnswer(scenario.Faults, kq_guild_save_invite, () =>
            ada.Account.Start(ada.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, null))
        );
        ada.LoadAgain();
        ada.WaitFor(() => ada.IsOnline(GROUP_TYPE.CHAT_GUILD));
        ada.AssertInSync();
        host.WaitFor(() => host.Town.FindCHAR(id)?.m_strGuildName == GuildName);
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

    private void LoseReply(Player player, KQ_API call, IEnumerator change) =>
        player.LoseAnswer(scenario.Faults, call, () => player.Account.Start(change));

    private static void Hold(Hero hero, params StoredMission[] missions) =>
        Array.ForEach(missions, one => Missions.Store(hero.Service.Db, hero.Account, one));
}

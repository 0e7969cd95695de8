using System.Collections;
using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Wire.KQ_API;

namespace Orvane.Scenarios;

/// <summary>
/// Tests changes whose reply never arrives, although the service has made them. The player ignores the error message.
/// At the next change the game offers to load the account again, and the player agrees.
/// </summary>
public sealed class LostReplyScenarios : IDisposable
{
    /// <summary>The type of mail with which players send each other gold.</summary>
    private const KQ_MailType GoldMail = KQ_MailType.Exchange_FeePayment;

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_purchase_with_a_lost_reply_is_paid_and_delivered_once()
    {
        const int ItemDraw = 1005;
        const int PriceInOdin = 100;
        const int OdinAtStart = 1000;
        var player = scenario.StartHero(KQ_Constant.m_strSceneShop, level: 20, prepare: (hero, _) =>
            hero.SetAmount(odin, OdinAtStart)
        );
        var oldShop = KQ_UIBase.a_vCurrentUI;
        int itemsBefore = player.HeroRecord.a_vITEMs.Count;

        LoseReply(player, kq_shop_purchase, player.Account.DoAPI_SHOP_PURCHASE(ItemDraw, OnFinish: null));
        player.AcceptReload();

        Assert.Equal(OdinAtStart - PriceInOdin, player.AmountOf(odin));
        Assert.Equal(itemsBefore + 1, player.HeroRecord.a_vITEMs.Count);
        player.AssertSameDataAsService();

        // The game has also opened the shop again, because the old screen would still show the old amounts.
        Assert.Equal(KQ_Constant.m_strSceneShop, Scenes.Current);
        Assert.False(oldShop.Exists());
    }

    [Fact]
    public void Mail_that_is_claimed_with_a_lost_reply_is_paid_once()
    {
        const int MailedGold = 5000;
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.SetAmount(gold, 0);
                ledger.SendMail(new Mail("text_key_mail_friendship", gold, MailedGold));
            }
        );

        var goldMail = KQ_MailMGR.a_inst.a_vMail.FindAll(mail => mail.a_iCount == MailedGold);
        KQ_MailMGR.a_inst.Select(goldMail);
        LoseReply(player, kq_mail_getreward, player.Account.DoAPI_MAIL_GETREWARD(vLetterBox: null, onFinish: null));
        player.AcceptReload();

        Assert.Equal(MailedGold, player.AmountOf(gold));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Reinforcing_an_item_with_a_lost_reply_costs_one_ticket_and_succeeds_once()
    {
        const int Sword = 100200;
        const int TicketsAtStart = 5;
        KQ_GearItem sword = null!;
        var player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 20, prepare: (hero, _) =>
        {
            // The sword has the highest grade and level. Reinforcing makes it even better.
            sword = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.imperishability);
            sword.a_iUpgrade = sword.a_iMaxUpgrade;
            hero.Give(sword);
            hero.SetAmount(ticket_P, TicketsAtStart);
        });

        LoseReply(player, kq_reinforce, ReinforceForOneTicket(player, sword));
        player.AcceptReload();

        var loadedSword = (KQ_GearItem)player.Account.GetItem(sword.a_lGUID)!;
        Assert.Equal(1, loadedSword.a_iReinforce);
        Assert.Equal(TicketsAtStart - 1, player.AmountOf(ticket_P));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_skill_that_is_levelled_up_with_a_lost_reply_gains_one_level()
    {
        var player = scenario.StartHero("ui_scene_skill", level: 30);
        int skillId = player.HeroRecord.GetSKILL(KQ_SkillSLOT.skill_Stun)!.a_iID;
        int levelBefore = FindSkill().GetSkillLevel(iIndex: 0);

        var levelUp = player.Account.DoAPI_SKILL_STATUP(
            FindSkill(),
            btStatIndex: 0,
            KQ_AccountCtrl.PayGold,
            bTutorial: false
        );
        LoseReply(player, kq_skill_statup, levelUp);
        player.AcceptReload();

        Assert.Equal(levelBefore + 1, FindSkill().GetSkillLevel(iIndex: 0));
        player.AssertSameDataAsService();

        KQ_CharSkillBase FindSkill() => player.HeroRecord.a_dicSKILLs[skillId];
    }

    [Fact]
    public void A_fight_goes_on_after_a_lost_reply_and_its_result_is_paid()
    {
        var player = scenario.StartHero(level: 20).EnterStage(StageIds.Adventure);
        var stage = player.Stage;

        LoseReply(player, kq_use_odin, player.Account.DoAPI_USE_ODIN(lOdin: 50, onFinish: null));
        player.AcceptReload();

        // Unlike other screens, the stage has stayed open.
        Assert.Same(stage, player.Stage);

        // The hero wins the fight, and the player gets the gold.
        long goldBefore = player.AmountOf(gold);
        player.FightAndWin().LeaveStage();
        Assert.True(player.AmountOf(gold) > goldBefore);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_lost_reply_in_the_waiting_room_of_a_raid_leads_back_to_town()
    {
        var player = scenario.StartInTown(level: 50).EnterRaidHall();

        // Pay for a larger bag in the waiting room.
        LoseReply(player, kq_inven_levelup, player.Account.DoAPI_INVEN_LEVELUP(onFinish: null));
        player.AcceptReload();

        // After loading, the game usually opens the current screen again. But players can't return to a waiting room,
        // so it opens the screen from which they came.
        Assert.Equal(KQ_Constant.m_strSceneTown, Scenes.Current);
        player.AssertSameDataAsService();
    }

    /// <summary>One of the daily missions is to complete several others.</summary>
    [Fact]
    public void A_daily_mission_that_is_claimed_with_a_lost_reply_counts_once_as_completed()
    {
        const int CompleteDailyMissions = 101;
        const int KillMonsters = 102;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                long today = hero.Service.Now.Date.Ticks;
                StoreMission(hero, CompleteDailyMissions, isComplete: false, created: today);
                StoreMission(hero, KillMonsters, isComplete: true, created: today, progress: 100);
            }
        );

        ClaimMission(player, KillMonsters);
        player.AcceptReload();

        Assert.Equal(1, player.Missions.GetMission(CompleteDailyMissions)!.a_iProgressValue);
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// The achievements for kills follow one another. When the player claims one, the next one goes on with its kills.
    /// </summary>
    [Fact]
    public void The_next_achievement_keeps_the_kills_so_far_even_if_the_reply_to_the_claim_is_lost()
    {
        const int FirstAchievement = 2001;
        const int SecondAchievement = 2003;
        const int KillsSoFar = 1230;

        // Without this line, the player would have no achievements.
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                StoreMission(hero, FirstAchievement, isComplete: true, progress: KillsSoFar);
                StoreMission(hero, SecondAchievement, isComplete: false, progress: 0);
            }
        );

        ClaimMission(player, FirstAchievement);
        player.AcceptReload();

        Assert.Equal(KillsSoFar, player.Missions.GetMission(SecondAchievement)!.a_iProgressValue);
        player.AssertSameDataAsService();
    }

    /// <summary>
    /// An exploration rewards players who clear the same stage several times. After each reward it begins again.
    /// </summary>
    [Fact]
    public void Extra_clears_of_a_stage_count_for_the_next_reward_even_if_the_reply_to_the_claim_is_lost()
    {
        const int RequiredClears = 3;
        const int ExtraClears = 1;
        long exploration = KQ_MissionMGR.ExplorationGUID(iSlot: 0, StageIds.Adventure);
        var player = StartWithCompleteExploration(exploration, clears: RequiredClears + ExtraClears);

        ClaimMission(player, exploration);
        player.AcceptReload();

        // The exploration has begun again, and already counts the extra clear.
        var mission = player.Missions.GetMission(exploration)!;
        Assert.Equal(ExtraClears, mission.a_iProgressValue);
        Assert.False(mission.a_bComplete);
        Assert.False(mission.a_bRewarded);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_raid_whose_start_is_repeated_after_a_lost_reply_costs_one_key_and_counts_once()
    {
        const int StartRaids = 2101;

        // Without this line, the player would have no achievements, and so no mission that counts raids.
        scenario.AutomaticPopups = AutomaticPopups.Achievements;
        var player = scenario.StartInTown(level: 50, prepare: (hero, _) =>
            StoreMission(hero, StartRaids, isComplete: false)
        );
        long keysBefore = player.AmountOf(raid_key);

        // The service charges a key and starts the raid, but the game gets no reply. So the player is still in town.
        LoseReply(player, kq_pve_stage_start, StartRaid(player));
        player.AcceptReload();
        player.ArriveInTown();

        // Start the raid again. This time the reply arrives.
        player.Run(StartRaid(player));

        Assert.Equal(keysBefore - 1, player.AmountOf(raid_key));
        Assert.Equal(1, player.Missions.GetMission(StartRaids)!.a_iProgressValue);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_raid_that_never_opened_costs_no_key_even_if_the_player_plays_a_live_raid_instead()
    {
        var player = scenario.StartInTown(level: 50);
        long keysBefore = player.AmountOf(raid_key);

        // The service charges a key, but the game gets no reply. So the raid doesn't open, and the player gets the key
        // back when the game loads the account again.
        LoseReply(player, kq_pve_stage_start, StartRaid(player));
        player.AcceptReload();
        Assert.Equal(keysBefore, player.AmountOf(raid_key));

        // Play a live raid instead, which costs no key. Give up as soon as the fight has begun.
        player.EnterRaidHall().Tap("startRaid");
        player.ConfirmMessageBox("alone");
        player.WaitFor(() => player.IsInLiveRaid(playerCount: 1), Player.FramesToAScene);
        player.PressEscape();
        player.WaitFor(() => player.HasResultWindow);
        player.LeaveStage();

        Assert.Equal(keysBefore, player.AmountOf(raid_key));
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_player_who_joins_a_guild_with_a_lost_reply_still_gets_its_chat_and_its_name()
    {
        const string GuildName = "Lanterns";
        var founder = scenario.StartInTown("Bo", prepare: (hero, _) => hero.JoinGuild(GuildName));
        int guild = founder.Account.a_vGuildPersonalInfo.a_iGuildNo;
        var newMember = scenario.StartInTown("Ada", level: 30);
        long newMemberId = newMember.Account.a_lSerialNO;

        var join = newMember.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, vResult: null);
        LoseReply(newMember, kq_guild_save_invite, join);
        newMember.AcceptReload();
        newMember.AssertSameDataAsService();

        newMember.WaitFor(() => newMember.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));

        // In town, the founder sees the name of the guild at the new member.
        founder.WaitFor(() => founder.Town.FindCHAR(newMemberId)?.m_strGuildName == GuildName);
    }

    [Fact]
    public void Gold_that_is_sent_with_a_lost_reply_is_paid_once_and_arrives_once()
    {
        const int SentGold = 10_000;
        var sender = scenario.StartInTown("Ada", level: 80);
        var receiver = scenario.StartInTown("Bo");
        long receiverId = receiver.Account.a_lSerialNO;
        long goldBefore = sender.AmountOf(gold);

        LoseReply(sender, kq_send_gold, SendGold(sender, receiverId, SentGold));
        sender.AcceptReload();

        Assert.Equal(goldBefore - SentGold, sender.AmountOf(gold));
        sender.AssertSameDataAsService();

        receiver.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);
        receiver.Run(receiver.Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_LOAD_MAIL, vWaitUI: null));
        Assert.Single(receiver.InGame(() => KQ_MailMGR.a_inst.a_vMail), mail => mail.a_eMailType == GoldMail);
        receiver.AssertSameDataAsService();
    }

    /// <summary>
    /// Starts a change of the account. The service carries it out, but its reply never arrives. The player ignores the
    /// error message.
    /// </summary>
    private void LoseReply(Player player, KQ_API call, IEnumerator change) =>
        player.LoseReply(scenario.Faults, call, () => player.Account.Start(change));

    private Player StartWithCompleteExploration(long guid, int clears)
    {
        const int Exploration = 10001;
        return scenario.StartInTown(
            prepare: (hero, _) => StoreMission(hero, Exploration, isComplete: true, progress: clears, guid: guid)
        );
    }

    private void ClaimMission(Player player, long guid)
    {
        var mission = player.Missions.GetMission(guid)!;
        var claim = player.Account.DoAPI_MISSION_GETREWARD(mission, KQ_MissionData.NoElement, () => { });
        LoseReply(player, kq_mission_getreward, claim);
    }

    /// <summary>Reinforces an item for a premium ticket, which always succeeds at the first level.</summary>
    private static IEnumerator ReinforceForOneTicket(Player player, KQ_GearItem item)
    {
        var (ticket1, ticket2, back) = Reinforcement.GetTicketParameters(KQ_ReinforceCostType.premium);
        return player.Account.DoAPI_REINFORCE(item.a_lGUID, ticket1, ticket2, back);
    }

    private static IEnumerator SendGold(Player sender, long receiverId, int amount) =>
        sender.Account.DoAPI_SEND_GOLD(
            GoldMail,
            strMailType: "",
            receiverId,
            strTitle: "",
            strMessage: "",
            (int)gold,
            iShopID: 0,
            amount,
            lMailNo: 0,
            onFinish: null
        );

    private static IEnumerator StartRaid(Player player)
    {
        const int RewardGroup = 103000;
        var onStarted = new Callback(player.Town, nameof(KQ_UIBase.ResetLoginErrorUI));
        return player.Account.DoAPI_PVE_STAGE_START(
            StageIds.Raid,
            KQ_ShopGoodsType.item,
            RewardGroup,
            bTutorial: false,
            onStarted
        );
    }

    /// <summary>Gives the hero's account a mission.</summary>
    /// <param name="guid">The place of the mission in the account, or null if it is the same as the ID.</param>
    private static void StoreMission(
        Hero hero,
        int id,
        bool isComplete,
        bool isClaimed = false,
        long created = 0,
        int progress = 0,
        long? guid = null
    )
    {
        var mission = new StoredMission(guid ?? id, id, isComplete, isClaimed, created, progress);
        Missions.Store(hero.Service.Db, hero.Account, mission);
    }
}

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
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_purchase_is_paid_and_delivered_once_and_the_shop_opens_again()
    {
        const int ItemDraw = 1005;
        const int PriceInOdin = 100;
        const int OdinAtStart = 1000;
        var player = scenario.StartHero(KQ_Constant.m_strSceneShop, level: 20, prepare: (hero, _) =>
            hero.SetAmount(odin, OdinAtStart)
        );
        var shop = KQ_UIBase.a_vCurrentUI;
        int itemsBefore = player.Account.GetCharacterDB()!.a_vITEMs.Count;

        // The service sells the item, but the game gets no reply. So it has to load the account again.
        LoseReply(player, kq_shop_purchase, player.Account.DoAPI_SHOP_PURCHASE(ItemDraw, OnFinish: null));
        player.LoadAgain();

        Assert.Equal(OdinAtStart - PriceInOdin, player.Account.a_lOdin);
        Assert.Equal(itemsBefore + 1, player.Account.GetCharacterDB()!.a_vITEMs.Count);

        // The shop is another one than before, because loading the account opens the screen again.
        Assert.False(shop.Exists());
        Assert.Equal(KQ_Constant.m_strSceneShop, Scenes.Current);
        player.AssertInSync();
    }

    [Fact]
    public void Claimed_mail_is_paid_once()
    {
        const int MailedGold = 5000;
        var player = scenario.StartInTown(
            prepare: (hero, ledger) =>
            {
                hero.SetAmount(gold, 0);
                ledger.SendMail(new Mail("text_key_mail_friendship", gold, MailedGold));
            }
        );

        // Select the mail with the gold, and claim it. The reply is lost, so the game has to load the account again.
        var goldMail = KQ_MailMGR.a_inst.a_vMail.FindAll(mail => mail.a_iCount == MailedGold);
        KQ_MailMGR.a_inst.Select(goldMail);
        LoseReply(player, kq_mail_getreward, player.Account.DoAPI_MAIL_GETREWARD(vLetterBox: null, onFinish: null));
        player.LoadAgain();

        Assert.Equal(MailedGold, player.Account.a_lGold);
        player.AssertInSync();
    }

    [Fact]
    public void A_reinforcement_is_paid_once()
    {
        const int Sword = 100200;
        const int Tickets = 5;
        KQ_GearItem sword = null!;
        var player = scenario.StartHero(KQ_Constant.m_strSceneInven, level: 20, prepare: (hero, _) =>
        {
            // The hero has a sword of the highest grade and level, which is not reinforced yet.
            sword = Items.CreateItem(KQ_ItemData.GetItemData(Sword)!, KQ_ItemGradeType.imperishability);
            sword.a_iUpgrade = sword.a_iMaxUpgrade;
            hero.Give(sword);
            hero.SetAmount(ticket_P, Tickets);
        });

        // These parameters tell the service to use the premium way, which costs tickets instead of gold.
        var (ticket1, ticket2, back) = Reinforcement.GetTicketParameters(KQ_ReinforceCostType.premium);
        var reinforcement = player.Account.DoAPI_REINFORCE(sword.a_lGUID, ticket1, ticket2, back);

        // The service reinforces the sword, but the game gets no reply. So it has to load the account again.
        LoseReply(player, kq_reinforce, reinforcement);
        player.LoadAgain();

        // An attempt costs one ticket, and always succeeds at the first level.
        Assert.Equal(Tickets - 1, player.Account.GetResources(ticket_P));
        Assert.Equal(1, ((KQ_GearItem)player.Account.GetItem(sword.a_lGUID)!).a_iReinforce);
        player.AssertInSync();
    }

    [Fact]
    public void A_skill_is_levelled_up_once()
    {
        var player = scenario.StartHero("ui_scene_skill", level: 30);
        var skill = (KQ_CharSkillBase)player.Account.GetCharacterDB()!.GetSKILL((KQ_SkillSLOT)KQ_SkillGroup.Stun)!;
        int levelBefore = skill.GetSkillLevel(iIndex: 0);

        // Level up the first stat of the skill for gold. The reply is lost, so the game has to load the account again.
        var levelUp = player.Account.DoAPI_SKILL_STATUP(
            skill,
            btStatIndex: 0,
            KQ_AccountCtrl.PayGold,
            bTutorial: false
        );
        LoseReply(player, kq_skill_statup, levelUp);
        player.LoadAgain();

        var loadedSkill = (KQ_CharSkillBase)player.Account.GetCharacterDB()!.a_dicSKILLs[skill.a_iID];
        Assert.Equal(levelBefore + 1, loadedSkill.GetSkillLevel(iIndex: 0));
        player.AssertInSync();
    }

    [Fact]
    public void An_open_fight_goes_on_and_its_result_is_paid()
    {
        var player = scenario.StartHero(level: 20).EnterStage(StageIds.Adventure);
        var stage = player.Stage;

        // Spend odin in the middle of the fight. The reply is lost, so the game has to load the account again.
        LoseReply(player, kq_use_odin, player.Account.DoAPI_USE_ODIN(lOdin: 50, onFinish: null));
        player.LoadAgain();
        Assert.Same(stage, player.Stage);

        // Loading the account has not ended the fight. The hero wins it.
        long goldBefore = player.Account.a_lGold;
        player.Win().LeaveStage();
        Assert.True(player.Account.a_lGold > goldBefore);
        player.AssertInSync();
    }

    [Fact]
    public void The_waiting_room_of_a_raid_cannot_open_again_so_the_player_returns_to_town()
    {
        var player = scenario.StartInTown(level: 50).GatherForRaid();

        // Pay for a larger bag while the party gathers. The reply is lost, so the game has to load the account again.
        // That usually opens the current screen again.
        LoseReply(player, kq_inven_levelup, player.Account.DoAPI_INVEN_LEVELUP(onFinish: null));
        player.LoadAgain();

        Assert.Equal(KQ_Constant.m_strSceneTown, Scenes.Current);
        player.AssertInSync();
    }

    [Fact]
    public void Claiming_a_daily_mission_counts_for_the_mission_to_complete_several_of_them()
    {
        const int CompleteDailyMissions = 101;
        const int DailyKills = 102;

        // Achievements are switched off in most tests, but not in this one.
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                // The player has completed one daily mission, but not the one that counts the others.
                long today = hero.Service.Now.Date.Ticks;
                StoreMission(hero, CompleteDailyMissions, isComplete: false, created: today);
                StoreMission(hero, DailyKills, isComplete: true, created: today, progress: 100);
            }
        );

        // The service pays the reward of the mission, but the game gets no reply. So it has to load the account again.
        ClaimMission(player, DailyKills);
        player.LoadAgain();

        Assert.Equal(1, player.Missions.GetMission(CompleteDailyMissions)!.a_iProgressValue);
        player.AssertInSync();
    }

    [Fact]
    public void An_achievement_continues_with_the_count_of_the_claimed_one()
    {
        const int FirstKills = 2001;
        const int MoreKills = 2002;
        const int EvenMoreKills = 2003;
        const int KillCount = 1230;

        // Achievements are switched off in most tests, but not in this one.
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
            {
                // These achievements follow one another, and each needs more kills. The second one is complete.
                StoreMission(hero, FirstKills, isComplete: true, isClaimed: true);
                StoreMission(hero, MoreKills, isComplete: true, progress: KillCount);
                StoreMission(hero, EvenMoreKills, isComplete: false);
            }
        );

        // The service pays the reward of the second one, but the game gets no reply, and has to load the account again.
        ClaimMission(player, MoreKills);
        player.LoadAgain();

        // The third one does not begin at 0.
        Assert.Equal(KillCount, player.Missions.GetMission(EvenMoreKills)!.a_iProgressValue);
        player.AssertInSync();
    }

    [Fact]
    public void Clears_beyond_the_reward_of_an_exploration_count_for_its_next_reward()
    {
        const int Exploration = 10001;
        const int RequiredClears = 3;
        long explorationOfStage = KQ_MissionMGR.ExplorationGUID(iSlot: 0, StageIds.Adventure);

        // Achievements are switched off in most tests, but not in this one.
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(
            prepare: (hero, _) =>
                // An exploration rewards the player for clearing the same stage several times. It is complete.
                StoreMission(
                    hero,
                    Exploration,
                    isComplete: true,
                    progress: RequiredClears + 1,
                    guid: explorationOfStage
                )
        );

        // The service pays the reward, but the game gets no reply. So it has to load the account again.
        ClaimMission(player, explorationOfStage);
        player.LoadAgain();

        // The player has cleared the stage once more than necessary. This counts for the next reward.
        var mission = player.Missions.GetMission(explorationOfStage)!;
        Assert.Equal(1, mission.a_iProgressValue);
        Assert.False(mission.a_bComplete);
        Assert.False(mission.a_bRewarded);
        player.AssertInSync();
    }

    [Fact]
    public void A_raid_that_is_started_again_costs_one_key_and_counts_once()
    {
        const int StartRaids = 2101;

        // Achievements are switched off in most tests, but not in this one.
        scenario.Meets = Meets.Achievements;
        var player = scenario.StartInTown(level: 50, prepare: (hero, _) =>
            StoreMission(hero, StartRaids, isComplete: false)
        );
        long keysBefore = player.Account.GetResources(raid_key);

        // The raid starts in the service, but the player never sees it.
        LoseReply(player, kq_pve_stage_start, StartRaid(player));
        player.LoadAgain();
        player.SettleInTown();

        // This time the reply arrives. The raid is already paid, so this start costs nothing.
        player.Run(StartRaid(player));

        Assert.Equal(keysBefore - 1, player.Account.GetResources(raid_key));
        Assert.Equal(1, player.Missions.GetMission(StartRaids)!.a_iProgressValue);
        player.AssertInSync();
    }

    [Fact]
    public void The_key_of_a_raid_that_never_opened_comes_back_when_a_live_raid_is_played_instead()
    {
        var player = scenario.StartInTown(level: 50);
        long keysBefore = player.Account.GetResources(raid_key);

        // The service charges a key, but the raid doesn't open.
        LoseReply(player, kq_pve_stage_start, StartRaid(player));
        player.LoadAgain();

        // Play a live raid, which costs no key, and give up after a while.
        player.GatherForRaid().Tap("startRaid");
        player.Enters(KQ_Constant.m_iREALTIMERAIDSTAGE, () => player.Agree("alone"));
        player.Wait(15);
        player.Back();
        player.WaitFor(() => player.Stage.a_vResultUI.Exists());
        player.LeaveStage();

        // The service returns the key, because the player has never been in the raid for which it was paid.
        Assert.Equal(keysBefore, player.Account.GetResources(raid_key));
        player.AssertInSync();
    }

    [Fact]
    public void Joining_a_guild_opens_its_chat_and_shows_its_name_in_town()
    {
        const string GuildName = "Lanterns";
        var founder = scenario.StartInTown("Bo", prepare: (hero, _) =>
            Guilds.JoinOrCreate(hero.Service, hero.Account, GuildName)
        );
        int guild = founder.Account.a_vGuildPersonalInfo.a_iGuildNo;
        var newMember = scenario.StartInTown("Ada", level: 30);
        long newMemberId = newMember.Account.a_lSerialNO;

        // The service adds the player to the guild, but the game does not learn of it before it loads the account
        // again.
        var join = newMember.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, vResult: null);
        LoseReply(newMember, kq_guild_save_invite, join);
        newMember.LoadAgain();

        // The chat of the guild connects, and the founder sees the name of the guild at the new member.
        newMember.WaitFor(() => newMember.IsOnline(GROUP_TYPE.CHAT_GUILD));
        newMember.AssertInSync();
        founder.WaitFor(() => founder.Town.FindCHAR(newMemberId)?.m_strGuildName == GuildName);
    }

    [Fact]
    public void Gold_for_another_player_is_paid_once_and_arrives_once()
    {
        const int Amount = 10_000;
        const KQ_MailType GoldMail = KQ_MailType.Exchange_FeePayment;
        var sender = scenario.StartInTown("Ada", level: 80);
        var receiver = scenario.StartInTown("Bo");
        long receiverId = receiver.Account.a_lSerialNO;
        long goldBefore = sender.Account.a_lGold;

        var sending = sender.Account.DoAPI_SEND_GOLD(
            GoldMail,
            strMailType: "",
            receiverId,
            strTitle: "",
            strMessage: "",
            (int)gold,
            iShopID: 0,
            Amount,
            lMailNo: 0,
            onFinish: null
        );

        // The service sends the gold, but the game gets no reply. So it has to load the account again.
        LoseReply(sender, kq_send_gold, sending);
        sender.LoadAgain();

        sender.AssertInSync();
        Assert.Equal(goldBefore - Amount, sender.Account.a_lGold);

        // The receiver gets one mail with the gold.
        receiver.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);
        receiver.Run(receiver.Account.LoadFromAPI(KQ_AccountCtrl.STEP.API_LOAD_MAIL, null));
        Assert.Single(receiver.Ask(() => KQ_MailMGR.a_inst.a_vMail), mail => mail.a_eMailType == GoldMail);
        receiver.AssertInSync();
    }

    /// <summary>
    /// Starts a change of the account. The service carries it out, but its reply never arrives. The player ignores the
    /// error message.
    /// </summary>
    private void LoseReply(Player player, KQ_API call, IEnumerator change) =>
        player.LoseAnswer(scenario.Faults, call, () => player.Account.Start(change));

    private void ClaimMission(Player player, long guid)
    {
        var mission = player.Missions.GetMission(guid)!;
        var claim = player.Account.DoAPI_MISSION_GETREWARD(mission, KQ_MissionData.NoElement, () => { });
        LoseReply(player, kq_mission_getreward, claim);
    }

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

using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;
using static Orvane.Peer.BarePlayer;
using static Orvane.Wire.KQ_API;

namespace Orvane.Service.Tests;

// What a run pays. The game reports the totals of the run: while the player fights, when they leave, and in the result.
// A late or repeated report must not pay again.
public sealed partial class StageCallTests
{
    [Fact]
    public void The_result_of_a_run_counts_once_even_if_the_service_has_restarted_during_the_run()
    {
        var stage = RowOf(NotCleared);
        long goldBefore = Amount(gold);
        long experienceBefore = Experience;
        long potionsBefore = Amount(hp_potion);
        Start(NotCleared);
        Service.Restart();

        // The game reports the same result twice.
        Assert.Equal(ResultCode.Success, ResultOf(ReportResult()));
        Assert.Equal(ResultCode.Refused, ResultOf(ReportResult()));

        Assert.Equal(goldBefore + stage.a_lGoldinfo, Amount(gold));
        Assert.Equal(experienceBefore + stage.a_lEXPinfo, Experience);
        Assert.Equal(potionsBefore - 2, Amount(hp_potion));

        JsonNode ReportResult() =>
            Finish(NotCleared, gold: stage.a_lGoldinfo, experience: stage.a_lEXPinfo, usedPotions: 2);
    }

    [Theory]
    [InlineData(1_000_000_000)]
    [InlineData(-5_000)]
    public void Gold_and_experience_stay_within_what_the_stage_can_give(long reportedAmount)
    {
        var stage = RowOf(Cleared);
        long goldBefore = Amount(gold);
        long experienceBefore = Experience;
        Start(Cleared);

        var result = Finish(Cleared, gold: reportedAmount, experience: reportedAmount);

        Assert.Equal(ResultCode.Success, ResultOf(result));

        // Bonuses can raise the usual amounts, but the service never pays more than twice as much here.
        Assert.InRange(Amount(gold) - goldBefore, 0, 2 * stage.a_lGoldinfo);
        Assert.InRange(Experience - experienceBefore, 0, 2 * stage.a_lEXPinfo);
    }

    [Fact]
    public void Earnings_submitted_during_a_run_are_paid_once_and_the_result_pays_the_rest()
    {
        long goldBefore = Amount(gold);
        Start(NotCleared);

        // The game reports the gold of the whole run so far.
        SubmitEarnings(NotCleared, gold: 30);
        Assert.Equal(goldBefore + 30, Amount(gold));

        // An earlier total arrives late.
        SubmitEarnings(NotCleared, gold: 20);
        Assert.Equal(goldBefore + 30, Amount(gold));

        Finish(NotCleared, gold: 200);
        Assert.Equal(goldBefore + 200, Amount(gold));
    }

    /// <summary>A modified game could report any items.</summary>
    [Fact]
    public void Only_drops_that_are_possible_in_the_stage_are_granted()
    {
        const int StageOfChapter2 = 21200;
        var possible = CreateDrop(Cleared);
        var fromAnotherStage = CreateDrop(StageOfChapter2);
        var withTooHighGrade = CreateDrop(Cleared, KQ_ItemGradeType.legend);

        // No real option of an item has such a high rating.
        var withTooGoodOption = CreateDrop(Cleared);
        FirstOptionOf(withTooGoodOption).a_fOptionRating = 9;

        // Only two items can drop in this stage, so the game reports one possible item too many.
        Assert.Equal(2, RowOf(Cleared).a_iDropMAX);
        Start(Cleared);
        ReportDrops(Cleared, fromAnotherStage, withTooHighGrade, withTooGoodOption, possible, possible, possible);
        var grantedItems = ItemsFrom(Finish(Cleared));

        // Both granted items are the possible one. Its rating tells it apart from the wrong ones, which can have the
        // same id.
        Assert.Equal(2, grantedItems.Count);
        Assert.All(grantedItems, item =>
        {
            Assert.Equal(possible.a_vItemData!.a_iID, KQ_JSONCtrl.GetINT(item, "Item ID"));
            Assert.Equal(FirstOptionOf(possible).a_fOptionRating, KQ_JSONCtrl.GetFLOAT(item, "OptionRateID0"));
        });
    }

    [Fact]
    public void The_drops_of_a_lost_run_are_granted_neither_then_nor_later()
    {
        // An item drops, but then the player loses. The service counts the defeat, and grants no item.
        Start(Cleared);
        ReportDrops(Cleared, CreateDrop(Cleared));
        var defeat = Finish(Cleared, isVictory: false);
        Assert.Equal(1, Read(defeat, table: 3, "Failed"));
        Assert.Empty(ItemsFrom(defeat));

        // The player wins the next run, in which nothing drops.
        Start(Cleared);
        var victory = Finish(Cleared);
        Assert.Empty(ItemsFrom(victory));
    }

    /// <summary>New players are in the intro at once, so the game reports only its end.</summary>
    [Fact]
    public void The_intro_pays_without_a_start_but_only_once()
    {
        player = LogInWithHero("Ben", level: 1);

        Assert.Equal(ResultCode.Success, ResultOf(Finish(Intro, gold: 700, experience: 90)));
        Assert.Equal(90, Experience);

        // The game reports the end of the intro again.
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Intro, gold: 700, experience: 90)));
    }

    /// <summary>New players are in the intro at once. If they close the game, the intro begins again.</summary>
    [Fact]
    public void Items_that_drop_in_an_interrupted_intro_are_not_granted_in_the_next_one()
    {
        player = LogInWithHero("Ben", level: 1);
        ReportDrops(Intro, CreateDrop(Intro), CreateDrop(Intro));

        // The player closes the game and starts it again. This time, nothing drops.
        player.LogIn();
        var result = Finish(Intro);

        Assert.Empty(ItemsFrom(result));
    }

    [Fact]
    public void Experience_from_an_interrupted_intro_is_kept_and_the_next_intro_pays_in_full()
    {
        const int InterruptedIntro = 20;
        const int CompleteIntro = 90;
        player = LogInWithHero("Ben", level: 1);
        SubmitEarnings(Intro, experience: InterruptedIntro);

        // The player closes the game and starts it again, so the intro opens again.
        player.LogIn();
        OpenStage();

        // Again, the game submits a part of the experience before the end. The service must not subtract what it has
        // paid for the first intro.
        SubmitEarnings(Intro, experience: CompleteIntro / 3);
        Finish(Intro, experience: CompleteIntro);

        Assert.Equal(InterruptedIntro + CompleteIntro, Experience);
    }

    /// <summary>Players keep what they have earned if they leave. A modified game could report any amount.</summary>
    [Fact]
    public void Players_who_leave_a_run_are_paid_once_and_not_more_than_the_run_can_have_earned()
    {
        var stage = RowOf(Cleared);

        // The player has not started a run.
        var withoutRun = LeaveAndReportTooMuch();
        Assert.Equal(0, withoutRun.PaidGold);
        Assert.Equal(0, withoutRun.PaidExperience);

        // The service pays what the stage usually gives, or a little more, because there can be bonuses.
        Start(Cleared);
        var duringRun = LeaveAndReportTooMuch();
        Assert.InRange(duringRun.PaidGold, stage.a_lGoldinfo, 2 * stage.a_lGoldinfo);
        Assert.InRange(duringRun.PaidExperience, stage.a_lEXPinfo, 2 * stage.a_lEXPinfo);

        // The run has already been paid.
        var afterRun = LeaveAndReportTooMuch();
        Assert.Equal(0, afterRun.PaidGold);
        Assert.Equal(0, afterRun.PaidExperience);
    }

    /// <summary>
    /// The game reports to the room how much gold the player has earned in the run so far. The room replies how much it
    /// has paid for the run.
    /// </summary>
    [Fact]
    public void A_room_pays_reported_gold_once_and_only_during_a_run()
    {
        using var room = player.EnterRoom(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);

        // The player has not started a run yet, so the room pays nothing.
        Assert.Null(SubmitToRoom(room, gold: 100));

        // The game sends the first report twice.
        Start(Cleared);
        Assert.Equal(100, SubmitToRoom(room, gold: 100));
        Assert.Equal(100, SubmitToRoom(room, gold: 100));

        // An old report arrives after a newer one.
        Assert.Equal(250, SubmitToRoom(room, gold: 250));
        Assert.Equal(250, SubmitToRoom(room, gold: 100));

        Assert.Equal(goldBefore + 250, Amount(gold));
    }

    [Fact]
    public void A_room_removes_used_potions_and_never_adds_any()
    {
        // During a run, the game reports to the room how many potions are left.
        using var room = player.EnterRoom(login => login.nMapID = Cleared);
        long potionsBefore = Amount(hp_potion);
        Start(Cleared);

        SubmitToRoom(room, remainingPotions: 999);
        Assert.Equal(potionsBefore, Amount(hp_potion));

        // One potion is left. A later report of three does not bring any back.
        SubmitToRoom(room, remainingPotions: 1);
        SubmitToRoom(room, remainingPotions: 3);
        Assert.Equal(1, Amount(hp_potion));
    }

    [Fact]
    public void A_room_grants_each_drop_once_and_only_as_many_as_the_stage_has()
    {
        // During a run, the game reports each dropped item to the room.
        using var room = player.EnterRoom(login => login.nMapID = Cleared);
        int item = CreateDrop(Cleared).a_vItemData!.a_iID;
        Start(Cleared);

        // The game gives each drop of the run a number.
        long firstItem = GrantDrop(room, item, number: 3);
        long secondItem = GrantDrop(room, item, number: 4);
        Assert.NotEqual(0, firstItem);
        Assert.NotEqual(0, secondItem);
        Assert.NotEqual(firstItem, secondItem);

        // The game repeats a message, because it got no reply.
        Assert.Equal(firstItem, GrantDrop(room, item, number: 3));

        // Only two items can drop in this stage.
        Assert.Equal(0, GrantDrop(room, item, number: 5));
    }

    [Fact]
    public void The_result_of_a_run_counts_nothing_that_the_room_has_already_counted()
    {
        using var room = player.EnterRoom(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);
        int potionsBefore = (int)Amount(hp_potion);
        var drop = CreateDrop(Cleared);
        Start(Cleared);

        // During the run, the room pays 250 gold, removes all potions but one, and grants the first and second drop.
        SubmitToRoom(room, gold: 250, remainingPotions: 1);
        GrantDrop(room, drop.a_vItemData!.a_iID, number: 1);
        GrantDrop(room, drop.a_vItemData.a_iID, number: 2);

        // At the end, the game reports the whole run: the same potions, one of the drops again, and 400 gold, which
        // include the 250.
        ReportDrops(Cleared, drop);
        var result = Finish(Cleared, gold: 400, usedPotions: potionsBefore - 1);

        Assert.Equal(goldBefore + 400, Amount(gold));
        Assert.Equal(1, Amount(hp_potion));
        Assert.Empty(ItemsFrom(result));
    }

    [Fact]
    public void A_room_message_that_arrives_after_the_player_has_left_pays_nothing_more()
    {
        using var room = player.EnterRoom(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);
        Start(Cleared);

        // The player has earned 300 gold, and gets it on leaving.
        Leave(ownedGold: goldBefore + 300, ownedExperience: Experience);

        // The room still replies, but the run has already been paid.
        Assert.NotNull(SubmitToRoom(room, gold: 400));

        Assert.Equal(goldBefore + 300, Amount(gold));
    }

    /// <summary>At level 10, the player gets a gift by mail.</summary>
    [Fact]
    public void A_player_who_reaches_level_10_during_a_run_is_notified_of_the_gift()
    {
        // The same message brings news of friends and of mail.
        const CS_PROTOCOL NoticeOfMail = CS_PROTOCOL.CS_FRIEND_ACK;
        AddExperienceExceptLastPoint(level: 10);
        Start(Cleared);
        using var chat = EnterChat();
        using var room = player.EnterRoom(login => login.nMapID = Cleared);

        // Read all earlier messages, and then earn the missing point of experience.
        chat.ReadWaitingMessages();
        SubmitToRoom(room, experience: 1);

        Assert.Contains(NoticeOfMail, chat.ReadWaitingMessages());
    }

    private static KQ_ItemOptionBase FirstOptionOf(KQ_GearItem item) => item.a_dicItemOptions.GetAt(0).Value;

    /// <summary>Creates an item that can drop in the stage for the class of the player's hero.</summary>
    private KQ_GearItem CreateDrop(int stage, KQ_ItemGradeType grade = KQ_ItemGradeType.normal) =>
        InService(() =>
        {
            var heroClass = Hero.FindById(Service, player.Hero)!.Record.a_vClassData;
            var item = StageRun.FindStageData(stage)!.a_vDropGroup!.PickITEM(heroClass)!;
            return Items.CreateItem(item, grade);
        });

    /// <summary>Returns the items that the hero got with the result of a run.</summary>
    private static IReadOnlyList<JsonNode> ItemsFrom(JsonNode result) => result.Rows("table5");

    /// <summary>Reports the drops that the result of the run then grants.</summary>
    private void ReportDrops(int stage, params KQ_GearItem[] items)
    {
        const int FirstOptionColumn = 9;
        const int HeroSlot = 0;
        var rows = JsonNode.Array(
            items.Select(item =>
            {
                var row = item.ToAPIOption(JsonNode.Object(), FirstOptionColumn)!;
                KQ_JSONCtrl.SetString(row, "v3", player.Account);
                KQ_JSONCtrl.SetString(row, "v4", HeroSlot);
                KQ_JSONCtrl.SetString(row, "v5", stage);
                KQ_JSONCtrl.SetString(row, "v6", 0);
                KQ_JSONCtrl.SetString(row, "v7", item.a_vItemData!.a_iID);
                KQ_JSONCtrl.SetString(row, "v8", (int)item.a_eGrade);
                return row;
            })
        );
        var reply = player.CallInUpdate(kq_stage_result_item, "01", Uri.EscapeDataString(rows.ToString()));
        Assert.Equal(ResultCode.Success, ResultOf(reply));
    }

    /// <summary>Submits what the player has earned in the run so far.</summary>
    private void SubmitEarnings(int stage, long gold = 0, long experience = 0)
    {
        var call = CallTable.Find("kq_stage_earned")!.Value;
        player.Call(call, "01", player.Account, player.Hero, stage, gold, experience);
    }

    /// <summary>
    /// Tells the service that the stage has opened. Every stage loads the hero's buffs then, and no other call says so.
    /// </summary>
    private void OpenStage() => LoadBuffs();

    /// <summary>
    /// Leaves a stage while the game reports far too much gold and experience. Returns what the service has paid.
    /// </summary>
    private (long PaidGold, long PaidExperience) LeaveAndReportTooMuch()
    {
        long goldBefore = Amount(gold);
        long experienceBefore = Experience;
        Leave(ownedGold: goldBefore + 1_000_000, ownedExperience: long.MaxValue);
        return (Amount(gold) - goldBefore, Experience - experienceBefore);
    }

    /// <summary>Gives the hero all experience that a level needs, except for one point.</summary>
    private void AddExperienceExceptLastPoint(int level) =>
        Arrange(
            (hero, ledger) =>
            {
                // A level begins where the previous one ends.
                long requiredExperience = KQ_LevelData.GetLevelData(level - 1)!.a_lTotalEXP;
                ledger.AddExperience(hero, requiredExperience - 1 - hero.Experience);
            }
        );

    private BareSession EnterChat() =>
        player.EnterRoom(login =>
        {
            login.eType = GROUP_TYPE.CHAT_CHANNEL;
            login.nGroupID = 1;
        });

    /// <summary>Leaves a stage before its end. The game reports what the player should own now.</summary>
    private void Leave(long ownedGold, long ownedExperience) =>
        player.CallInUpdate(
            kq_save_stageresource_result,
            "01",
            player.Account,
            player.Hero,
            ownedExperience,
            ownedGold,
            0
        );

    /// <summary>
    /// Submits the totals of the run to the room. Returns the gold that has been paid for the run, or null if there is
    /// no run.
    /// </summary>
    private static long? SubmitToRoom(
        BareSession room,
        long gold = 0,
        long experience = 0,
        long remainingPotions = long.MaxValue
    )
    {
        new CS_SAVESTAGERESOURCE_REQ
        {
            lGold = gold,
            lExp = experience,
            lPotion = remainingPotions,
        }.Send(room);
        var reply = room.Receive<CS_SAVESTAGERESOURCE_ACK>();
        return reply.nResult == ResultCode.Success ? reply.lGold : null;
    }

    /// <summary>Reports a dropped item. Returns its serial number, or 0 if the player does not get it.</summary>
    private static long GrantDrop(BareSession room, int item, int number)
    {
        new CS_SAVESTAGEITEM_REQ
        {
            nIndex = number,
            iItemID = item,
            btLevel = 1,
        }.Send(room);
        var reply = room.Receive<CS_SAVESTAGEITEM_ACK>();
        Assert.Equal(ResultCode.Success, reply.nResult);
        return reply.lGUID;
    }
}

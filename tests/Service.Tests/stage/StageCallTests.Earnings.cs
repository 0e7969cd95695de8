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
    public void A_run_pays_once_even_if_the_service_restarts_before_its_end()
    {
        var stage = RowOf(NotCleared);
        long goldBefore = Amount(gold);
        long experienceBefore = Experience;
        long potionsBefore = Amount(hp_potion);
        Start(NotCleared);

        Service.Restart();
        // The game reports what this stage usually gives, and two used potions.
        Finish(NotCleared, gold: stage.a_lGoldinfo, experience: stage.a_lEXPinfo, usedPotions: 2);

        // The game reports the same result again.
        Assert.Equal(
            ResultCode.Refused,
            ResultOf(Finish(NotCleared, gold: stage.a_lGoldinfo, experience: stage.a_lEXPinfo))
        );

        Assert.Equal(goldBefore + stage.a_lGoldinfo, Amount(gold));
        Assert.Equal(experienceBefore + stage.a_lEXPinfo, Experience);
        Assert.Equal(potionsBefore - 2, Amount(hp_potion));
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

    [Fact]
    public void Only_drops_that_are_possible_in_the_stage_are_granted()
    {
        const int StageOfChapter2 = 21200;
        var possible = CreateDrop(Cleared);
        var fromAnotherStage = CreateDrop(StageOfChapter2);
        var withTooHighGrade = CreateDrop(Cleared, KQ_ItemGradeType.legend);

        // No real option of an item has such a high rating.
        var withTooGoodOption = CreateDrop(Cleared);
        withTooGoodOption.a_dicItemOptions.GetAt(0).Value.a_fOptionRating = 9;

        Start(Cleared);
        ReportDrops(Cleared, fromAnotherStage, withTooHighGrade, withTooGoodOption, possible, possible, possible);
        var grantedItems = ItemsFrom(Finish(Cleared));

        // Only two items can drop in this stage.
        Assert.Equal(2, RowOf(Cleared).a_iDropMAX);
        Assert.Equal(2, grantedItems.Count);
        float expectedRating = possible.a_dicItemOptions.GetAt(0).Value.a_fOptionRating;
        foreach (var item in grantedItems)
        {
            Assert.Equal(possible.a_vItemData!.a_iID, KQ_JSONCtrl.GetINT(item, "Item ID"));
            Assert.Equal(expectedRating, KQ_JSONCtrl.GetFLOAT(item, "OptionRateID0"));
        }
    }

    [Fact]
    public void The_drops_of_a_lost_run_are_granted_neither_then_nor_later()
    {
        Start(Cleared);
        ReportDrops(Cleared, CreateDrop(Cleared));
        var lostRun = Finish(Cleared, isVictory: false);
        // The reply tells how often the player has lost in this stage.
        Assert.Equal(1, Read(lostRun, table: 3, "Failed"));
        Assert.Empty(ItemsFrom(lostRun));

        // The next run is won, but nothing has dropped in it.
        Start(Cleared);
        Assert.Empty(ItemsFrom(Finish(Cleared)));
    }

    [Fact]
    public void The_intro_needs_no_start_but_pays_only_once()
    {
        // A new player begins with the intro.
        player = LogInWithHero("Ben", level: 1);

        Assert.Equal(ResultCode.Success, ResultOf(Finish(Intro, gold: 700, experience: 90)));
        Assert.Equal(90, Experience);

        // The game reports the end of the intro again.
        Assert.Equal(ResultCode.Refused, ResultOf(Finish(Intro, gold: 700, experience: 90)));
    }

    [Fact]
    public void An_intro_that_was_interrupted_leaves_no_items()
    {
        // A new player begins with the intro.
        player = LogInWithHero("Ben", level: 1);
        ReportDrops(Intro, CreateDrop(Intro), CreateDrop(Intro));

        // The game was closed, and begins the intro again.
        player.LogIn();

        Assert.Empty(ItemsFrom(Finish(Intro)));
    }

    [Fact]
    public void An_intro_that_was_interrupted_does_not_reduce_the_reward_of_the_next_one()
    {
        // A new player begins with the intro.
        player = LogInWithHero("Ben", level: 1);
        SubmitEarnings(Intro, experience: 20);

        // The game was closed, and begins the intro again. Every stage loads the buffs when it opens.
        player.LogIn();
        LoadBuffs();
        SubmitEarnings(Intro, experience: 30);
        Finish(Intro, experience: 90);

        // The second intro pays its full 90 points, besides the 20 of the first one.
        Assert.Equal(20 + 90, Experience);
    }

    [Fact]
    public void Players_who_leave_are_paid_only_for_a_run_and_only_what_it_can_have_earned()
    {
        var stage = RowOf(Cleared);
        long goldBefore = Amount(gold);
        long experienceBefore = Experience;

        // Without a run, nothing is paid.
        LeaveWithTooMuch();
        Assert.Equal(goldBefore, Amount(gold));
        Assert.Equal(experienceBefore, Experience);

        Start(Cleared);
        LeaveWithTooMuch();
        long goldAfterRun = Amount(gold);
        long experienceAfterRun = Experience;

        // The service pays what the stage usually gives, and some more, because there can be bonuses.
        Assert.InRange(goldAfterRun - goldBefore, stage.a_lGoldinfo, 2 * stage.a_lGoldinfo);
        Assert.InRange(experienceAfterRun - experienceBefore, stage.a_lEXPinfo, 2 * stage.a_lEXPinfo);

        // The run has already been paid.
        LeaveWithTooMuch();
        Assert.Equal(goldAfterRun, Amount(gold));
        Assert.Equal(experienceAfterRun, Experience);

        void LeaveWithTooMuch() => Leave(ownedGold: Amount(gold) + 1_000_000, ownedExperience: long.MaxValue);
    }

    [Fact]
    public void A_room_pays_each_total_once_and_only_for_a_run()
    {
        using var room = player.Enter(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);

        // The player is in the room, but has not started a run. The reply would contain the gold that the run has paid
        // so far.
        Assert.Null(SubmitToRoom(room, gold: 100));

        Start(Cleared);

        // The game reports the gold of the whole run so far, and sends the first report twice.
        Assert.Equal(100, SubmitToRoom(room, gold: 100));
        Assert.Equal(100, SubmitToRoom(room, gold: 100));
        Assert.Equal(250, SubmitToRoom(room, gold: 250));

        // An earlier total arrives late.
        Assert.Equal(250, SubmitToRoom(room, gold: 100));
        Assert.Equal(goldBefore + 250, Amount(gold));
    }

    [Fact]
    public void A_room_removes_used_potions_and_never_adds_any()
    {
        // During a run, the game reports to the room how many potions are left.
        using var room = player.Enter(login => login.nMapID = Cleared);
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
        using var room = player.Enter(login => login.nMapID = Cleared);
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
    public void The_result_of_a_run_adds_only_what_the_room_has_not_counted()
    {
        using var room = player.Enter(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);
        int potionsBefore = (int)Amount(hp_potion);
        var drop = CreateDrop(Cleared);
        Start(Cleared);

        // The room learns that only one potion is left, and grants both items that the stage can drop.
        SubmitToRoom(room, gold: 250, remainingPotions: 1);
        GrantDrop(room, drop.a_vItemData!.a_iID, number: 1);
        GrantDrop(room, drop.a_vItemData.a_iID, number: 2);

        // The result contains the same potions and items again.
        ReportDrops(Cleared, drop);
        var result = Finish(Cleared, gold: 400, usedPotions: potionsBefore - 1);

        Assert.Equal(goldBefore + 400, Amount(gold));
        Assert.Equal(1, Amount(hp_potion));
        Assert.Empty(ItemsFrom(result));
    }

    [Fact]
    public void A_room_message_that_arrives_after_the_player_has_left_pays_nothing_more()
    {
        using var room = player.Enter(login => login.nMapID = Cleared);
        long goldBefore = Amount(gold);
        Start(Cleared);
        Leave(ownedGold: goldBefore + 300, ownedExperience: Experience);

        // The room still replies, but the run has already been paid.
        Assert.NotNull(SubmitToRoom(room, gold: 400));

        Assert.Equal(goldBefore + 300, Amount(gold));
    }

    [Fact]
    public void A_level_up_during_a_room_run_notifies_the_player_of_its_mail()
    {
        // The hero lacks one point of experience for level 10, which begins where level 9 ends.
        Arrange(
            (hero, ledger) =>
            {
                long experienceOfLevel10 = KQ_LevelData.GetLevelData(9)!.a_lTotalEXP;
                ledger.AddExperience(hero, experienceOfLevel10 - 1 - hero.Experience);
            }
        );
        Start(Cleared);
        using var chat = player.Enter(login =>
        {
            login.eType = GROUP_TYPE.CHAT_CHANNEL;
            login.nGroupID = 1;
        });
        using var room = player.Enter(login => login.nMapID = Cleared);
        chat.Drain();

        SubmitToRoom(room, experience: 1);

        // The player gets a mail for the new level. Notices of mail arrive with this message.
        Assert.Contains(CS_PROTOCOL.CS_FRIEND_ACK, chat.Drain());
    }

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
        var reply = player.Change(kq_stage_result_item, "01", Uri.EscapeDataString(rows.ToString()));
        Assert.Equal(ResultCode.Success, ResultOf(reply));
    }

    /// <summary>Submits what the player has earned in the run so far.</summary>
    private void SubmitEarnings(int stage, long gold = 0, long experience = 0)
    {
        var call = CallTable.Find("kq_stage_earned")!.Value;
        player.Call(call, "01", player.Account, player.Hero, stage, gold, experience);
    }

    /// <summary>Leaves a stage before its end. The game reports what the player should own now.</summary>
    private void Leave(long ownedGold, long ownedExperience) =>
        player.Change(kq_save_stageresource_result, "01", player.Account, player.Hero, ownedExperience, ownedGold, 0);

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
        var reply = room.Next<CS_SAVESTAGERESOURCE_ACK>();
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
        var reply = room.Next<CS_SAVESTAGEITEM_ACK>();
        Assert.Equal(ResultCode.Success, reply.nResult);
        return reply.lGUID;
    }
}

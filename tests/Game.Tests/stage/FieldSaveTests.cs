using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the earnings of a field are saved when the hero leaves it. The account begins with 100 gold.
/// </summary>
public sealed class FieldSaveTests : IDisposable
{
    private const int GoldBefore = 100;

    private readonly AccountClient client = new();

    private KQ_AccountCtrl Account => client.Account;

    private KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void When_a_battlefield_or_trial_is_saved_the_game_sends_the_new_totals_of_gold_and_experience()
    {
        Hero.m_lStageGold = 500;
        Hero.m_lEventGold = 200;
        Hero.a_lEXP = 90;

        client.WaitForEndOf(Save());

        const int newGold = GoldBefore + 500 + 200;
        Assert.Contains($"lExp=90&lGold={newGold}&", client.Requests[^1]);
        Assert.Equal(newGold, Account.a_lGold);
        Assert.Equal(1, client.CallbackRuns);
    }

    /// <summary>The service knows only what was sent. More than that would disappear at the next start.</summary>
    [Fact]
    public void After_a_field_was_saved_the_hero_has_the_experience_that_was_sent()
    {
        Hero.a_lEXP = 90;
        var saving = Save();

        // The hero's experience changes before the reply arrives.
        Hero.a_lEXP = 5000;
        client.WaitForEndOf(saving);

        Assert.Equal(90, Hero.a_lEXP);
    }

    [Fact]
    public void Potions_are_not_charged_again_when_a_field_is_saved()
    {
        // The room has already charged these potions, so the game reports 0 potions, and begins to count again.
        Account.a_iUsePotionCount = 3;
        string success = Reply("Result=0", "Levelup Mail=0");
        client.PlanReply(kq_save_stageresource_result, success);

        client.WaitForEndOf(Save());

        Assert.EndsWith("&lPotion=0", client.Requests[^1]);
        Assert.Equal(0, Account.a_iUsePotionCount);
    }

    [Fact]
    public void The_reply_to_a_saved_field_says_whether_there_is_mail_for_new_levels()
    {
        client.PlanReply(kq_save_stageresource_result, Reply("Result=0", "Levelup Mail=2"));

        client.WaitForEndOf(Save());

        Assert.Equal(2, Account.a_iLevelupMail);
    }

    [Fact]
    public void While_a_field_is_being_saved_a_second_attempt_does_nothing()
    {
        var saving = Save();

        // The second attempt ends at once.
        Assert.True(Save().IsDone);

        client.WaitForEndOf(saving);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void Only_drops_that_the_room_has_saved_are_added_to_the_bag()
    {
        const int idFromRoom = 77;
        var savedItem = CreateItem();
        savedItem.a_lGUID = idFromRoom;

        // The other drop has no ID, because the room has not saved it.
        Hero.a_vStageITEMs[0] = [savedItem, CreateItem()];

        client.WaitForEndOf(Save());

        Assert.Equal([savedItem], Hero.a_vITEMs);
    }

    [Fact]
    public void Missions_count_the_gold_items_and_level_of_a_saved_field()
    {
        const int levelOfHero = 1;
        client.GiveMissions((earn_gold, 1000), (earn_gear, 5), (char_levelup, 9));
        client.AcceptMissionProgress();

        // The hero has earned 500 gold and two items in the field.
        Hero.m_lStageGold = 500;
        Hero.a_vStageITEMs[0] = [CreateItem(), CreateItem()];

        client.WaitForEndOf(Save());

        Assert.Equal(500, MissionProgressOf(earn_gold));
        Assert.Equal(2, MissionProgressOf(earn_gear));
        Assert.Equal(levelOfHero, MissionProgressOf(char_levelup));

        // The new progress is sent to the service at once.
        Assert.Equal("kq_commit_update_mission", client.Calls.Last());
    }

    /// <summary>The room saves the earnings from time to time. The rest is saved when the hero leaves.</summary>
    [Fact]
    public void If_the_service_refuses_to_save_a_field_the_hero_keeps_only_what_the_room_has_saved()
    {
        const int earnedGold = 500;
        const int earnedExperience = 90;
        const int savedGold = 300;
        const int savedExperience = 60;

        // The hero had no experience before, so all of it is from this field.
        Hero.m_lStageGold = earnedGold;
        Hero.m_lStageEXP = earnedExperience;
        Hero.a_lEXP = earnedExperience;

        // The panel of the field knows what the room has saved.
        var panel = new SceneObject("panel").Add<KQ_GamePanelCtrl>();
        panel.SetSavedResource(savedExperience, savedGold);

        // The service refuses the rest, and the player ignores the error.
        client.PlanReply(kq_save_stageresource_result, Reply("Result=-1"));
        var saving = Save(panel.GetNotSavedExp(), panel.GetNotSavedGold());
        client.TapButton(Ignore);
        client.WaitForEndOf(saving);

        Assert.Equal(GoldBefore + savedGold, Account.a_lGold);
        Assert.Equal(savedExperience, Hero.a_lEXP);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void If_the_service_refuses_to_save_a_field_missions_do_not_count_it()
    {
        client.GiveMissions((earn_gold, 1000));
        Hero.m_lStageGold = 500;

        // The service refuses, and the player ignores the error.
        client.PlanReply(kq_save_stageresource_result, Reply("Result=-1"));
        var saving = Save();
        client.TapButton(Ignore);
        client.WaitForEndOf(saving);

        Assert.Equal(0, MissionProgressOf(earn_gold));
    }

    /// <summary>The game sends its new gold total, and not the gain. With an old total, gold would get lost.</summary>
    [Fact]
    public void The_gold_total_is_calculated_after_the_previous_request_has_finished()
    {
        const int earnedGold = 500;
        const long goldAfterPreviousRequest = 40;
        Hero.m_lStageGold = earnedGold;

        // The previous request is still open. When it finishes, it changes the gold of the account.
        var onFinish = new Callback(
            Account,
            nameof(Account.SetResources),
            KQ_ResourceType.gold,
            goldAfterPreviousRequest
        );
        client.StartCoroutine(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, onFinish));
        client.WaitForEndOf(Save());

        Assert.Contains($"lGold={goldAfterPreviousRequest + earnedGold}&", client.Requests[^1]);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, 299, 0)] // One second less than five minutes.
    [InlineData(KQ_StageType.battlefield, 750, 12)] // Twelve and a half minutes.
    [InlineData(KQ_StageType.subjugate, 750, 0)] // Trials ("subjugate") do not count.
    public void Missions_count_the_whole_minutes_of_a_battlefield_visit_of_at_least_five_minutes(
        KQ_StageType type,
        int seconds,
        int expectedMinutes
    )
    {
        client.GiveMissions((warzone_try, 60));
        client.AcceptMissionProgress();
        new SceneObject("stage").Add<Field>().Start(type);

        // Let the time pass in frames of one second.
        Time.LongestStep = 1;
        client.Step(frames: seconds, secondsPerFrame: 1);

        client.WaitForEndOf(Save());

        Assert.Equal(expectedMinutes, MissionProgressOf(warzone_try));
    }

    private static KQ_GearItem CreateItem() => KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;

    private Coroutine Save(long unsavedExperience = 0, long unsavedGold = 0) =>
        client.StartCoroutine(
            Account.DoAPI_STAGE_RESULT_MISSION(
                iStageID: 10100,
                iSecond: 1,
                unsavedExperience,
                unsavedGold,
                client.CountedCallback
            )
        );

    private sealed class Field : KQ_PlayUI
    {
        public void Start(KQ_StageType type)
        {
            a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(
                TestTables.CreateRow<KQ_StageData>($"btType={(int)type}")
            );
            a_bGameStarted = true;
        }
    }
}

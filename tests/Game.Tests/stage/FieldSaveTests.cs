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

    /// <summary>Fields are the battlefield and the trials.</summary>
    [Fact]
    public void Saving_a_field_sends_the_new_totals_of_gold_and_experience()
    {
        Hero.m_lStageGold = 500;
        Hero.m_lEventGold = 200;
        Hero.a_lEXP = 90;
        Account.a_iUsePotionCount = 3;
        client.Plan(kq_save_stageresource_result, Reply("Result=0", "Levelup Mail=2"));

        var saving = Save();

        // The account was reloaded before the reply arrived. The saved experience counts.
        Hero.a_lEXP = 5000;
        client.Finish(saving);

        const int newGold = GoldBefore + 500 + 200;

        // The room has already charged the potions, so the client reports none.
        Assert.EndsWith($"lExp=90&lGold={newGold}&lPotion=0", client.Requests[1]);
        Assert.Equal(newGold, Account.a_lGold);
        Assert.Equal(90, Hero.a_lEXP);
        Assert.Equal(2, Account.a_iLevelupMail);
        Assert.Equal(0, Account.a_iUsePotionCount);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void While_a_field_is_being_saved_a_second_attempt_does_nothing()
    {
        var saving = Save();

        // The second attempt ends at once.
        Assert.True(Save().IsDone);

        client.Finish(saving);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void Only_drops_that_the_room_has_saved_are_added_to_the_bag()
    {
        const int idFromRoom = 77;
        var savedItem = CreateItem();
        savedItem.a_lGUID = idFromRoom;

        // The other drop has no ID, because the room has not saved it.
        Hero.a_vStageITEMs[0] = [savedItem, CreateItem()];

        client.Finish(Save());

        Assert.Equal([savedItem], Hero.a_vITEMs);
    }

    [Fact]
    public void Missions_count_the_gold_items_and_level_of_a_saved_field()
    {
        client.GiveMissions((earn_gold, 1000), (earn_gear, 5), (char_levelup, 9));
        Hero.m_lStageGold = 500;
        Hero.a_vStageITEMs[0] = [CreateItem(), CreateItem()];
        // The service accepts the progress of the missions.
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=999"));

        client.Finish(Save());

        var missions = KQ_MissionMGR.a_inst.Missions.ToList();

        // The hero has earned 500 gold and two items, and has level 1.
        Assert.Equal(500, missions[0].a_iProgressValue);
        Assert.Equal(2, missions[1].a_iProgressValue);
        Assert.Equal(1, missions[2].a_iProgressValue);

        // The new progress is sent to the service at once.
        Assert.Equal("kq_commit_update_mission", client.Calls.Last());
    }

    [Fact]
    public void If_the_service_refuses_to_save_a_field_the_hero_keeps_only_what_the_room_has_saved()
    {
        client.GiveMissions((earn_gold, 1000));
        Hero.m_lStageGold = 500;
        Hero.m_lStageEXP = 90;
        Hero.a_lEXP = 90;

        // The room has saved 60 of 90 experience, and 300 of 500 gold.
        var panel = new SceneObject("panel").Add<KQ_GamePanelCtrl>();
        panel.SetSavedResource(lExp: 60, lGold: 300);
        client.Plan(kq_save_stageresource_result, Reply("Result=-1"));

        // The service refuses, and the player ignores the error.
        var saving = Save(panel.GetNotSavedExp(), panel.GetNotSavedGold());
        client.TapButton("text_key_ui_ignore");
        client.Finish(saving);

        Assert.Equal(GoldBefore + 300, Account.a_lGold);
        Assert.Equal(60, Hero.a_lEXP);

        // The mission has not counted any of the gold.
        Assert.Equal(0, KQ_MissionMGR.a_inst.Missions[0].a_iProgressValue);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void The_gold_total_is_calculated_after_the_previous_request_has_finished()
    {
        Hero.m_lStageGold = 500;

        // The previous request changes the gold of the account to 40.
        var onSelected = new Callback(Account, nameof(Account.SetResources), KQ_ResourceType.gold, 40L);
        client.Begin(Account.DoAPI_CHARACTER_SELECT(btSlot: 0, onSelected));
        client.Finish(Save());

        Assert.Contains($"lGold={40 + 500}&", client.Requests[^1]);
    }

    /// <summary>750 seconds are twelve and a half minutes. Trials ("subjugate") do not count.</summary>
    [Theory]
    [InlineData(KQ_StageType.battlefield, 299, 0)]
    [InlineData(KQ_StageType.battlefield, 750, 12)]
    [InlineData(KQ_StageType.subjugate, 750, 0)]
    public void Missions_count_the_whole_minutes_of_a_battlefield_visit_of_at_least_five_minutes(
        KQ_StageType type,
        int seconds,
        int expectedMinutes
    )
    {
        client.GiveMissions((warzone_try, 60));
        new SceneObject("stage").Add<Field>().Start(type);
        Time.LongestStep = 1;
        client.Step(seconds, 1);

        Save();

        // Wait until the missions are updated, or until the save ends without an update.
        client.WaitFor(() => client.Calls.Contains("kq_mission_update") || client.Completions == 1, seconds: 0);
        Assert.Equal(expectedMinutes, KQ_MissionMGR.a_inst.Missions[0].a_iProgressValue);
    }

    private static KQ_GearItem CreateItem() => KQ_ItemBase.CreateItem<KQ_GearItem>(KQ_ItemData.a_vBookItemData[0])!;

    private Coroutine Save(long unsavedExperience = 0, long unsavedGold = 0) =>
        client.Begin(
            Account.DoAPI_STAGE_RESULT_MISSION(
                iStageID: 10100,
                iSecond: 1,
                unsavedExperience,
                unsavedGold,
                client.Completion
            )
        );

    private sealed class Field : KQ_PlayUI
    {
        public void Start(KQ_StageType type)
        {
            a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(TestTables.Make<KQ_StageData>($"btType={(int)type}"));
            a_bGameStarted = true;
        }
    }
}

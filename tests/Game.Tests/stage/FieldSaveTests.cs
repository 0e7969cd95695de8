using static Orvane.Game.KQ_MissionConditionType;
using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class FieldSaveTests : IDisposable
{
    private readonly AccountClient client = new();

    private KQ_AccountCtrl Account => client.Account;

    private KQ_CharacterDB Hero => Account.GetCharacterDB()!;

    public void Dispose() => client.Dispose();

    [Fact]
    public void Saving_a_field_sends_balances_adds_saved_drops_and_counts_missions()
    {
        client.GiveMissions((earn_gold, 1000), (earn_gear, 5), (char_levelup, 9));
        var row = KQ_ItemData.a_vBookItemData[0];
        KQ_ItemBase saved = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!,
            unsaved = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        (saved.a_lGUID, Hero.a_vStageITEMs[0]) = (77, [saved, unsaved]);
        (Hero.m_lStageGold, Hero.m_lEventGold, Hero.a_lEXP, Account.a_iUsePotionCount) = (500, 200, 90, 3);
        client.Plan(kq_save_stageresource_result, Reply("Result=0", "Levelup Mail=2"));
        client.Plan(kq_mission_update, ListReply(0));
        client.Plan(kq_commit_update_mission, Reply("Result=0", "GUID=999"));

        var saving = Save();
        Assert.True(Save().IsDone);
        Hero.a_lEXP = 5000;
        client.Finish(saving);

        Assert.EndsWith("lCharNo=11&lExp=90&lGold=800&lPotion=0", client.Requests[1]);
        Assert.Equal((800, 90, 1), (Account.a_lGold, Hero.a_lEXP, client.Completions));
        Assert.Equal((2, 0), (Account.a_iLevelupMail, Account.a_iUsePotionCount));
        Assert.Equal([saved], Hero.a_vITEMs);
        Assert.Equal([500, 2, 1], KQ_MissionMGR.a_inst.Missions.Select(mission => mission.a_iProgressValue));
        Assert.Equal("kq_commit_update_mission", client.Calls.Last());
    }

    [Fact]
    public void A_refused_field_save_removes_only_earnings_that_the_room_has_not_saved()
    {
        client.GiveMissions((earn_gold, 1000));
        (Hero.m_lStageGold, Hero.m_lStageEXP, Hero.a_lEXP) = (500, 90, 90);
        var panel = new SceneObject("panel").Add<KQ_GamePanelCtrl>();
        panel.SetSavedResource(60, 300);
        client.Plan(kq_save_stageresource_result, Reply("Result=-1"));

        var saving = Save(panel.GetNotSavedExp(), panel.GetNotSavedGold());
        client.TapButton("text_key_ui_ignore");
        client.Finish(saving);

        Assert.Equal((400, 60, 1), (Account.a_lGold, Hero.a_lEXP, client.Completions));
        Assert.Equal(0, KQ_MissionMGR.a_inst.Missions[0].a_iProgressValue);
    }

    [Fact]
    public void The_gold_balance_is_read_after_the_previous_request_has_finished()
    {
        Hero.m_lStageGold = 500;
        client.Begin(
            Account.DoAPI_CHARACTER_SELECT(
                0,
                new Callback(Account, nameof(Account.SetResources), KQ_ResourceType.gold, 40L)
            )
        );

        client.Finish(Save());

        Assert.Contains("lGold=540&", client.Requests[^1]);
    }

    [Theory]
    [InlineData(KQ_StageType.battlefield, 299, 0)]
    [InlineData(KQ_StageType.battlefield, 750, 12)]
    [InlineData(KQ_StageType.subjugate, 750, 0)]
    public void Battlefield_missions_count_whole_minutes_from_five_minutes_on(
        KQ_StageType kind,
        int seconds,
        int counted
    )
    {
        client.GiveMissions((warzone_try, 60));
        new SceneObject("stage").Add<Field>().Begin(kind);
        Time.LongestStep = 1;
        client.Step(seconds, 1);

        Save();

        client.WaitFor(() => client.Calls.Contains("kq_mission_update") || client.Completions == 1, seconds: 0);
        Assert.Equal(counted, KQ_MissionMGR.a_inst.Missions[0].a_iProgressValue);
    }

    private Coroutine Save(long exp = 0, long gold = 0) =>
        client.Begin(Account.DoAPI_STAGE_RESULT_MISSION(10100, 1, exp, gold, client.Completion));

    private sealed class Field : KQ_PlayUI
    {
        public void Begin(KQ_StageType kind)
        {
            a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(TestTables.Make<KQ_StageData>($"btType={(int)kind}"));
            a_bGameStarted = true;
        }
    }
}

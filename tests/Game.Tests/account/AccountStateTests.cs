using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

public class AccountStateTests
{
    [Fact]
    public void The_server_clock_jumps_forward_but_never_runs_backwards()
    {
        using var client = new AccountClient(loaded: false);
        var noon = new DateTime(2030, 1, 1, 12, 0, 0);
        double ReadAfter(int seconds)
        {
            client.Step(seconds * 4, 0.25f);
            return (client.Account.GetServerDateNow() - noon).TotalSeconds;
        }

        Time.Scale = 0;
        client.Account.SetServerDateNow(noon);
        Assert.Equal(31, ReadAfter(31));

        client.Account.SetServerDateNow(noon.AddSeconds(20));
        Assert.Equal([31, 31, 31, 32], [ReadAfter(0), ReadAfter(9), ReadAfter(2), ReadAfter(1)]);

        client.Account.SetServerDateNow(noon.AddSeconds(60));
        Assert.Equal(62, ReadAfter(2));
    }

    [Fact]
    public void Countdowns_jump_ahead_when_the_server_clock_is_set_forward()
    {
        using var client = new AccountClient(loaded: false);
        var noon = new DateTime(2030, 1, 1, 12, 0, 0);
        client.Account.SetServerDateNow(noon);
        client.Account.a_iTerritoryWeeklyTime = 7200;
        var hero = new KQ_CharacterDB { a_fArenaRewardRemainTime = 7200 };
        var label = new SceneObject("left").Add<CountdownLabel>();
        label.RunFor(7200);

        client.Account.SetServerDateNow(noon.AddHours(1));
        client.Step(4, 0.25f);
        Assert.Equal(
            (3599, 3599, true),
            (client.Account.a_iTerritoryWeeklyTime, hero.a_fArenaRewardRemainTime, label.IsRunning)
        );

        client.Account.SetServerDateNow(noon.AddHours(3));
        client.Step();
        Assert.Equal(
            (0, 0, false),
            (client.Account.a_iTerritoryWeeklyTime, hero.a_fArenaRewardRemainTime, label.IsRunning)
        );
    }

    [Theory]
    [InlineData(daily_key, 1L, null)]
    [InlineData(Territory_key, 0L, null)]
    [InlineData(daily_key, null, 1L)]
    [InlineData(arena_key, 3L, 4L)]
    public void Recharging_adds_one_key_or_refills_daily_keys_completely(
        KQ_ResourceType type,
        long? held,
        long? expected
    )
    {
        using var client = new AccountClient();
        Assert.Equal(DateTime.MaxValue, client.Account.GetResourceChargeTime(type));
        if (held != null)
            client.Account.SetResources(type, held.Value);

        client.Account.ChargeResource(type);

        Assert.Equal(expected ?? KQ_ResourceData.GetData(type)!.a_iCountMAX, client.Account.GetResources(type));
        Assert.Equal(client.Account.GetServerDateNow(), client.Account.GetResourceChargeTime(type));
    }

    [Fact]
    public void Resource_rows_replace_amounts_and_only_gains_count_for_missions()
    {
        using var client = new AccountClient();
        var account = client.Account;
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000), (KQ_MissionConditionType.earn_halcon, 5));
        account.SetResources(fire_halcon, 10);
        account.SetResources(odin, 7);

        account.OnAPI_RESOURCE_UPDATE(
            Table(
                "Type=1, Count=900; Type=1, Count=250, MaxTime=2030-02-03 04:05:06; Type=101, Count=7; Type=102, "
                    + "Count=5; Type=2"
            )
        );
        account.OnAPI_RESOURCE_UPDATE(Table("Type=1, Count=-50, MaxTime=2030-02-03 04:05:06"), bAdd: true);

        Assert.Equal((200, 7, 5), (account.a_lGold, account.a_lOdin, account.GetMineral(KQ_MineralType.icehalcon)));
        Assert.Equal(new DateTime(2030, 2, 3, 4, 5, 6), account.GetResourceChargeTime(gold));
        Assert.Equal(DateTime.MinValue, account.GetResourceChargeTime(odin));
        Assert.Equal(
            [(150, false), (5, true)],
            KQ_MissionMGR.a_inst.Missions.Select(mission => (mission.a_iProgressValue, mission.a_bComplete))
        );
        Assert.True(account.a_bMissionArchive);
    }

    [Fact]
    public void Typed_resource_getters_return_zero_for_types_outside_their_group()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        foreach (var type in Enum.GetValues<KQ_ResourceType>())
            account.SetResources(type, (int)type + (1L << 32));

        Assert.Equal(
            (110, 0),
            (account.GetMineral(KQ_MineralType.costumestone), account.GetMineral(KQ_MineralType.count))
        );
        Assert.Equal(
            (105, 0),
            (account.GetElementalHalcon(KQ_ElementType.Dark), account.GetElementalHalcon(KQ_ElementType.Count))
        );
        Assert.Equal((308, 0), (account.GetKey(KQ_KeyType.Plunder), account.GetKey(KQ_KeyType.RealTimeRaid)));
        Assert.Equal(
            (204, 707),
            (account.GetBoost(KQ_BoostType.Suppression), account.GetAncientResources(KQ_AncientResourcesType.ticket))
        );
    }

    [Fact]
    public void GetCharacterDB_creates_one_placeholder_hero_for_an_empty_slot()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        Assert.Null(account.GetCharacterDB());
        Assert.Null(account.GetCharDB(1));
        Assert.False(account.ResetSlotIndex(5));

        var placeholder = account.GetCharacterDB(1)!;

        Assert.Equal((2, 0), (placeholder.a_vClassData!.a_iID, placeholder.a_lSerialNO));
        Assert.NotNull(placeholder.GetSKILL(KQ_SkillSLOT.basic_attack));
        Assert.Same(placeholder, account.GetCharDB(1));
    }

    [Theory]
    [InlineData(true, 2, 40)]
    [InlineData(false, 1, 40)]
    [InlineData(false, 2, 100)]
    public void The_local_tables_file_overrides_loaded_data_unless_its_version_differs(
        bool offline,
        int version,
        int gold
    )
    {
        using var client = new AccountClient(loaded: false);
        var file = JsonNode.Object();
        void Add(int number, KQ_TableType type, JsonNode values) =>
            (file[$"table{number}"] = Row($"Table Type={(int)type}"))["Values"] = values;
        Add(0, KQ_TableType.Account, Row($"API Version={version}"));
        Add(1, KQ_TableType.Resource, Table("Type=1, Count=40"));
        Add(2, KQ_TableType.Character, Table("Slot Index=1, Class ID=2, Serial No=12"));
        Add(4, KQ_TableType.Resource, Table("Type=1, Count=999"));
        KQ_JSONCtrl.SaveToFile(KQ_AccountCtrl.m_strDataPath, file);
        KQ_ResMGR.a_inst.a_bOFFLINE = offline;

        client.Run(client.Account.Load(client.Completion));

        Assert.Equal((gold, 1, offline), (client.Account.a_lGold, client.Completions, client.Requests.Count == 0));
        Assert.Equal(gold == 40 ? 12 : 11, client.Account.Heroes.Single().a_lSerialNO);
        Assert.Equal(0, client.Account.a_btSlotIndex);
    }

    [Fact]
    public void A_damaged_tables_file_is_ignored()
    {
        using var client = new AccountClient(loaded: false);
        File.WriteAllText(KQ_AccountCtrl.m_strDataPath, "damaged");

        client.Run(client.Account.Load(client.Completion));

        Assert.Equal((100, 1), (client.Account.a_lGold, client.Completions));
    }

    [Fact]
    public void Invalid_rows_are_skipped_and_the_last_cleared_stage_sets_the_chapter()
    {
        using var client = new AccountClient();
        var stages = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage);
        var lastOfChapter = stages.First(stage =>
            stage is { a_eType: KQ_StageType.mission, a_iChapter: 1, a_vNext.a_iChapter: 2 }
        );
        int skill = client.Account.GetCharDB(0)!.a_vClassData!.a_vSKILLs![0]!.a_iID;
        Assert.True(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());

        Assert.True(
            client.Account.LoadSTAGEs(
                Table(
                    "Slot Index=1, Stage ID=10100; Slot Index=0, Stage ID=1; Slot Index=0, Stage ID=10100, Good=1; "
                        + $"Slot Index=0, Stage ID={lastOfChapter.a_iID}, NotBad=1"
                )
            )
        );
        Assert.True(
            client.Account.LoadSKILLs(
                Table($"Slot Index=9, Skill ID={skill}; Slot Index=0, Skill ID=1; Slot Index=0, Skill ID={skill}")
            )
        );

        var character = client.Account.GetCharDB(0)!;
        Assert.Equal((2, 2), (character.a_dicSTAGEs.Count, character.a_iChapterID));
        Assert.Equal([skill], character.a_dicSKILLs.Keys);
        Assert.False(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());
    }

    [Theory]
    [InlineData(true, false, 1)]
    [InlineData(false, true, 1)]
    [InlineData(false, false, 0)]
    public void A_push_token_is_registered_once_if_the_push_service_works(bool available, bool repairable, int requests)
    {
        using var client = new AccountClient();
        var push = new PushService(available, repairable);
        Device.Current.Push = push;
        Device.Current.Language = DeviceLanguage.Korean;
        KQ_GlobalChartMGR.a_inst.InitFCM();
        KQ_GlobalChartMGR.a_inst.InitFCM();

        push.Hand("");
        push.Hand("a&b");
        client.Step(10);

        Assert.Equal(
            Enumerable.Repeat("kq_fcm.html?lAccNo=5&strToken=002a%26b&iLangCode=23", requests),
            client.Requests
        );
    }

    private sealed class PushService(bool available, bool repairable) : IPushService
    {
        public event Action<string>? TokenReceived;

        public bool IsAvailable { get; private set; } = available;

        public void Repair(Action ended)
        {
            IsAvailable = repairable;
            ended();
        }

        public void Hand(string token) => TokenReceived?.Invoke(token);
    }
}

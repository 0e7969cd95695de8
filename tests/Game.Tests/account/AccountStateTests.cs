using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>Tests what the game remembers about the account: the clock of the service, resources and heroes.</summary>
public class AccountStateTests
{
    private static readonly DateTime Noon = new(2030, 1, 1, 12, 0, 0);

    [Fact]
    public void The_service_clock_jumps_forward_but_never_runs_backwards()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;

        // The clock also runs while the game is paused.
        Time.Scale = 0;
        account.SetServerDateNow(Noon);
        Pass(31);
        Assert.Equal(Noon.AddSeconds(31), account.GetServerDateNow());

        // The service sends an earlier time, so the clock stands still for the next 11 seconds.
        account.SetServerDateNow(Noon.AddSeconds(20));
        Assert.Equal(Noon.AddSeconds(31), account.GetServerDateNow());
        Pass(9);
        Assert.Equal(Noon.AddSeconds(31), account.GetServerDateNow());
        Pass(2);
        Assert.Equal(Noon.AddSeconds(31), account.GetServerDateNow());
        Pass(1);
        Assert.Equal(Noon.AddSeconds(32), account.GetServerDateNow());

        // The service sends a later time.
        account.SetServerDateNow(Noon.AddSeconds(60));
        Pass(2);
        Assert.Equal(Noon.AddSeconds(62), account.GetServerDateNow());

        void Pass(int seconds) => client.Step(seconds * 4, seconds: 0.25f);
    }

    [Fact]
    public void Countdowns_jump_ahead_when_the_service_clock_is_set_forward()
    {
        const int TwoHours = 7200;
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        // It is noon, and three countdowns begin with two hours.
        account.SetServerDateNow(Noon);
        account.a_iTerritoryWeeklyTime = TwoHours;
        var hero = new KQ_CharacterDB { a_fArenaRewardRemainTime = TwoHours };
        var label = new SceneObject("left").Add<CountdownLabel>();
        label.RunFor(TwoHours);

        account.SetServerDateNow(Noon.AddHours(1));
        client.Step(4, seconds: 0.25f);

        // One second has passed since then.
        const int OneHour = 3600;
        Assert.Equal(OneHour - 1, account.a_iTerritoryWeeklyTime);
        Assert.Equal(OneHour - 1, hero.a_fArenaRewardRemainTime);
        Assert.True(label.IsRunning);

        account.SetServerDateNow(Noon.AddHours(3));
        client.Step();
        Assert.Equal(0, account.a_iTerritoryWeeklyTime);
        Assert.Equal(0, hero.a_fArenaRewardRemainTime);
        Assert.False(label.IsRunning);
    }

    [Fact]
    public void A_recharge_adds_one_arena_key()
    {
        using var client = new AccountClient();

        // The account could have more than four keys, but they recharge one by one.
        client.Account.SetResources(arena_key, 3);

        client.Account.ChargeResource(arena_key);

        Assert.Equal(4, client.Account.GetResources(arena_key));
    }

    [Theory]
    [InlineData(daily_key)]
    [InlineData(Territory_key)]
    public void A_recharge_fills_up_the_keys_for_daily_dungeons_and_territories(KQ_ResourceType type)
    {
        using var client = new AccountClient();
        client.Account.SetResources(type, 0);

        client.Account.ChargeResource(type);

        Assert.Equal(KQ_ResourceData.GetData(type)!.a_iCountMAX, client.Account.GetResources(type));
    }

    [Fact]
    public void A_recharge_of_a_resource_that_the_account_never_had_adds_only_one()
    {
        using var client = new AccountClient();

        // If the account had an entry for this key, the recharge would fill it up.
        client.Account.ChargeResource(daily_key);

        Assert.Equal(1, client.Account.GetResources(daily_key));
    }

    [Fact]
    public void The_account_remembers_when_a_resource_was_recharged_last()
    {
        using var client = new AccountClient();

        // This time stands for "never".
        Assert.Equal(DateTime.MaxValue, client.Account.GetResourceChargeTime(arena_key));

        client.Account.ChargeResource(arena_key);

        Assert.Equal(client.Account.GetServerDateNow(), client.Account.GetResourceChargeTime(arena_key));
    }

    [Fact]
    public void A_reply_contains_either_new_amounts_or_what_is_added()
    {
        using var client = new AccountClient();
        var account = client.Account;
        account.SetResources(odin, 7);

        // Halcons and odin are currencies, like gold. If a currency has two rows, the last one counts. A row without an
        // amount changes nothing.
        account.OnAPI_RESOURCE_UPDATE(
            Table(
                $"Type={(int)gold}, Count=900; "
                    + $"Type={(int)gold}, Count=250; "
                    + $"Type={(int)ice_halcon}, Count=5; "
                    + $"Type={(int)odin}"
            )
        );
        Assert.Equal(250, account.a_lGold);
        Assert.Equal(5, account.GetMineral(KQ_MineralType.icehalcon));
        Assert.Equal(7, account.a_lOdin);

        // This reply contains what is added. The player has paid 50 gold.
        account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=-50"), bAdd: true);
        Assert.Equal(200, account.a_lGold);
    }

    [Fact]
    public void A_reply_sets_the_time_when_a_resource_was_recharged()
    {
        using var client = new AccountClient();

        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, MaxTime=2030-02-03 04:05:06; Type={(int)odin}"));

        Assert.Equal(new DateTime(2030, 2, 3, 4, 5, 6), client.Account.GetResourceChargeTime(gold));

        // The row of odin contains no time.
        Assert.Equal(DateTime.MinValue, client.Account.GetResourceChargeTime(odin));
    }

    [Fact]
    public void Missions_count_what_the_player_earns_but_not_what_they_spend()
    {
        using var client = new AccountClient();
        var account = client.Account;
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000), (KQ_MissionConditionType.earn_halcon, 5));
        account.SetResources(gold, 100);
        account.SetResources(fire_halcon, 10);

        // Halcons are a currency, with a kind for each element. The player gains 150 gold and 5 ice halcons, and loses
        // 3 fire halcons.
        account.OnAPI_RESOURCE_UPDATE(
            Table($"Type={(int)gold}, Count=250; Type={(int)ice_halcon}, Count=5; Type={(int)fire_halcon}, Count=7")
        );

        // The player loses 50 gold.
        account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=-50"), bAdd: true);

        var goldMission = KQ_MissionMGR.a_inst.Missions[0];
        Assert.Equal(150, goldMission.a_iProgressValue);
        Assert.False(goldMission.a_bComplete);

        var halconMission = KQ_MissionMGR.a_inst.Missions[1];
        Assert.Equal(5, halconMission.a_iProgressValue);
        Assert.True(halconMission.a_bComplete);
        // The player can claim the reward of the second mission.
        Assert.True(account.a_bMissionArchive);
    }

    [Fact]
    public void The_last_member_of_each_group_of_resources_can_be_found_but_nothing_after_it()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;

        // The account has 110 costume stones, 105 dark halcons and so on: as many as the number of the type.
        foreach (var type in Enum.GetValues<KQ_ResourceType>())
            account.SetResources(type, (int)type);

        // Each group is asked for its last member, and some also for the number after it, which is no resource. There,
        // a mistake by one would show.
        Assert.Equal((int)costume_stone, account.GetMineral(KQ_MineralType.costumestone));
        Assert.Equal(0, account.GetMineral(KQ_MineralType.count));

        Assert.Equal((int)dark_halcon, account.GetElementalHalcon(KQ_ElementType.Dark));
        Assert.Equal(0, account.GetElementalHalcon(KQ_ElementType.Count));

        Assert.Equal((int)Plunder_key, account.GetKey(KQ_KeyType.Plunder));
        Assert.Equal(0, account.GetKey(KQ_KeyType.RealTimeRaid));

        Assert.Equal((int)suppress_boost, account.GetBoost(KQ_BoostType.Suppression));
        Assert.Equal((int)ancient_change_ticket, account.GetAncientResources(KQ_AncientResourcesType.ticket));
    }

    [Fact]
    public void GetCharacterDB_creates_a_new_hero_for_an_empty_slot()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        // GetCharDB only searches for a hero, and the slot is empty.
        Assert.Null(account.GetCharDB(btSlot: 1));

        // GetCharacterDB creates the hero.
        var hero = account.GetCharacterDB(btSlot: 1)!;

        // The class belongs to the slot. The service has given the hero no number yet.
        Assert.Equal(KQ_ClassType.saber, (KQ_ClassType)hero.a_vClassData!.a_iID);
        Assert.Equal(0, hero.a_lSerialNO);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.basic_attack));
        // Now the search finds the same hero.
        Assert.Same(hero, account.GetCharDB(btSlot: 1));
    }

    [Fact]
    public void Without_a_selected_slot_there_is_no_hero()
    {
        using var client = new AccountClient(loaded: false);

        // No account is loaded, so no slot is selected.
        Assert.Null(client.Account.GetCharacterDB());

        // A slot that does not exist cannot be selected.
        const byte MissingSlot = 5;
        Assert.False(client.Account.ResetSlotIndex(MissingSlot));
    }

    [Fact]
    public void A_file_with_tables_replaces_the_data_of_the_service()
    {
        using var client = new AccountClient(loaded: false);

        // The game looks for such a file on the device. It is valid because the data of the service also has the
        // version 1.
        WriteTablesFile(apiVersion: 1, gold: 40, heroNumber: 12);

        client.Run(client.Account.Load(client.Completion));

        Assert.Equal(40, client.Account.a_lGold);
        Assert.Equal(12, client.Account.Heroes.Single().a_lSerialNO);
        // The file does not say which slot is selected, so that of the service stays.
        Assert.Equal(0, client.Account.a_btSlotIndex);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void A_file_with_tables_of_another_version_is_ignored()
    {
        using var client = new AccountClient(loaded: false);

        // The game looks for such a file on the device. But the data of the service has the version 1.
        WriteTablesFile(apiVersion: 2, gold: 40, heroNumber: 12);

        client.Run(client.Account.Load(client.Completion));

        // The service has sent this amount and this hero.
        Assert.Equal(100, client.Account.a_lGold);
        Assert.Equal(11, client.Account.Heroes.Single().a_lSerialNO);
    }

    [Fact]
    public void Offline_the_account_is_loaded_from_the_file_alone_in_any_version()
    {
        using var client = new AccountClient(loaded: false);

        // Online, the game would ignore a file of this version.
        WriteTablesFile(apiVersion: 2, gold: 40, heroNumber: 12);
        KQ_ResMGR.a_inst.a_bOFFLINE = true;

        client.Run(client.Account.Load(client.Completion));

        Assert.Empty(client.Requests);
        Assert.Equal(40, client.Account.a_lGold);
        Assert.Equal(12, client.Account.Heroes.Single().a_lSerialNO);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void A_damaged_file_with_tables_is_ignored()
    {
        using var client = new AccountClient(loaded: false);
        // The game looks for this file on the device. Its tables would replace the data of the service.
        File.WriteAllText(KQ_AccountCtrl.m_strDataPath, "damaged");

        client.Run(client.Account.Load(client.Completion));

        // The service has sent this amount.
        Assert.Equal(100, client.Account.a_lGold);
        Assert.Equal(1, client.Completions);
    }

    [Fact]
    public void After_the_last_stage_of_a_chapter_the_hero_is_in_the_next_chapter()
    {
        using var client = new AccountClient();
        const int FirstStage = 10100;
        var stages = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage);
        int lastStage = stages
            .First(stage => stage is { a_eType: KQ_StageType.mission, a_iChapter: 1, a_vNext.a_iChapter: 2 })
            .a_iID;

        // A player who has not cleared the first stage needs the intro.
        Assert.True(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());

        // The first two rows are skipped. The others say with which result the hero has cleared a stage.
        string ofMissingHero = $"Slot Index=1, Stage ID={FirstStage}";
        string ofUnknownStage = "Slot Index=0, Stage ID=1";
        string first = $"Slot Index=0, Stage ID={FirstStage}, Good=1";
        string last = $"Slot Index=0, Stage ID={lastStage}, NotBad=1";
        Assert.True(client.Account.LoadSTAGEs(Table($"{ofMissingHero}; {ofUnknownStage}; {first}; {last}")));

        var hero = client.Account.GetCharDB(btSlot: 0)!;
        Assert.Equal([FirstStage, lastStage], hero.a_dicSTAGEs.Keys);
        Assert.Equal(2, hero.a_iChapterID);

        // The player has cleared the first stage, so the intro is over.
        Assert.False(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());
    }

    [Fact]
    public void Skills_that_do_not_exist_or_belong_to_no_hero_are_skipped()
    {
        using var client = new AccountClient();
        var hero = client.Account.GetCharDB(btSlot: 0)!;
        int skill = hero.a_vClassData!.a_vSKILLs![0]!.a_iID;

        string ofMissingHero = $"Slot Index=9, Skill ID={skill}";
        string unknown = "Slot Index=0, Skill ID=1";
        string valid = $"Slot Index=0, Skill ID={skill}";
        Assert.True(client.Account.LoadSKILLs(Table($"{ofMissingHero}; {unknown}; {valid}")));

        Assert.Equal([skill], hero.a_dicSKILLs.Keys);
    }

    [Theory]
    [InlineData(true, false)]
    [InlineData(false, true)]
    public void A_push_token_is_sent_once_if_the_push_service_works_or_can_be_repaired(
        bool isAvailable,
        bool isRepairable
    )
    {
        using var client = new AccountClient();

        // A Korean player logs in twice. Then the push service sends an empty token, and the token "a&b".
        ReceivePushToken(client, new PushService(isAvailable, isRepairable));

        // Only the second token is sent to the game service, after the number of the platform, and escaped. 23 is
        // Korean.
        Assert.Equal(["kq_fcm.html?lAccNo=5&strToken=002a%26b&iLangCode=23"], client.Requests);
    }

    [Fact]
    public void No_push_token_is_sent_if_the_push_service_does_not_work()
    {
        using var client = new AccountClient();

        // If the push service worked, this would send a token to the game service.
        ReceivePushToken(client, new PushService(isAvailable: false, isRepairable: false));

        Assert.Empty(client.Requests);
    }

    /// <summary>Writes the file that the game reads at the end of a load.</summary>
    private static void WriteTablesFile(int apiVersion, int gold, int heroNumber)
    {
        var file = JsonNode.Object();
        AddTable(0, KQ_TableType.Account, Row($"API Version={apiVersion}"));
        AddTable(1, KQ_TableType.Resource, Table($"Type=1, Count={gold}"));
        AddTable(2, KQ_TableType.Character, Table($"Slot Index=1, Class ID=2, Serial No={heroNumber}"));

        // Table 3 is missing, so the game must not read this one.
        AddTable(4, KQ_TableType.Resource, Table("Type=1, Count=999"));
        KQ_JSONCtrl.SaveToFile(KQ_AccountCtrl.m_strDataPath, file);

        void AddTable(int number, KQ_TableType type, JsonNode values)
        {
            var table = Row($"Table Type={(int)type}");
            table["Values"] = values;
            file[$"table{number}"] = table;
        }
    }

    /// <summary>Lets a Korean player log in twice, and then receives an empty token and a valid one.</summary>
    private static void ReceivePushToken(AccountClient client, PushService push)
    {
        Device.Current.Push = push;
        Device.Current.Language = DeviceLanguage.Korean;
        KQ_GlobalChartMGR.a_inst.InitFCM();
        KQ_GlobalChartMGR.a_inst.InitFCM();

        push.Receive("");
        push.Receive("a&b");
        client.Step(10);
    }

    private sealed class PushService(bool isAvailable, bool isRepairable) : IPushService
    {
        public event Action<string>? TokenReceived;

        public bool IsAvailable { get; private set; } = isAvailable;

        public void Repair(Action ended)
        {
            IsAvailable = isRepairable;
            ended();
        }

        public void Receive(string token) => TokenReceived?.Invoke(token);
    }
}

using static Orvane.Game.KQ_ResourceType;
using static Orvane.Game.Tests.AccountClient;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests what the game remembers about the account: the clock of the service, resources and heroes. The game can also
/// run offline, with an account from a file. Each load looks for this file.
/// </summary>
public class AccountStateTests
{
    private static readonly DateTime Noon = new(2030, 1, 1, 12, 0, 0);

    [Fact]
    public void The_service_clock_also_runs_while_the_game_is_paused()
    {
        using var client = new AccountClient(loaded: false);
        client.Account.SetServerDateNow(Noon);
        Time.Scale = 0;

        PassSeconds(client, 30);

        Assert.Equal(Noon.AddSeconds(30), client.Account.GetServerDateNow());
    }

    [Fact]
    public void The_service_clock_jumps_forward_if_the_service_sends_a_later_time()
    {
        using var client = new AccountClient(loaded: false);
        client.Account.SetServerDateNow(Noon);

        client.Account.SetServerDateNow(Noon.AddSeconds(60));
        Assert.Equal(Noon.AddSeconds(60), client.Account.GetServerDateNow());

        PassSeconds(client, 2);
        Assert.Equal(Noon.AddSeconds(62), client.Account.GetServerDateNow());
    }

    [Fact]
    public void The_service_clock_stands_still_for_a_while_if_the_service_sends_an_earlier_time()
    {
        using var client = new AccountClient(loaded: false);
        client.Account.SetServerDateNow(Noon);
        PassSeconds(client, 30);

        // The clock is 10 seconds ahead now. It must never go back, so it waits for 10 seconds.
        client.Account.SetServerDateNow(Noon.AddSeconds(20));
        Assert.Equal(Noon.AddSeconds(30), client.Account.GetServerDateNow());
        PassSeconds(client, 9);
        Assert.Equal(Noon.AddSeconds(30), client.Account.GetServerDateNow());
        PassSeconds(client, 1);
        Assert.Equal(Noon.AddSeconds(30), client.Account.GetServerDateNow());

        // Then it runs again.
        PassSeconds(client, 1);
        Assert.Equal(Noon.AddSeconds(31), client.Account.GetServerDateNow());
    }

    [Fact]
    public void Remaining_times_follow_the_service_clock_when_it_jumps_forward()
    {
        const int OneHour = 3600;
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        account.SetServerDateNow(Noon);
        account.a_iTerritoryWeeklyTime = 2 * OneHour;
        var hero = new KQ_CharacterDB { a_fArenaRewardRemainTime = 2 * OneHour };

        // The clock jumps forward by an hour, and then one more second passes.
        account.SetServerDateNow(Noon.AddHours(1));
        PassSeconds(client, 1);
        Assert.Equal(OneHour - 1, account.a_iTerritoryWeeklyTime);
        Assert.Equal(OneHour - 1, hero.a_fArenaRewardRemainTime);

        // Now the clock jumps beyond the end of both times.
        account.SetServerDateNow(Noon.AddHours(3));
        Assert.Equal(0, account.a_iTerritoryWeeklyTime);
        Assert.Equal(0, hero.a_fArenaRewardRemainTime);
    }

    [Fact]
    public void A_countdown_on_the_screen_ends_when_the_service_clock_jumps_beyond_its_end()
    {
        const int TwoHours = 7200;
        using var client = new AccountClient(loaded: false);
        client.Account.SetServerDateNow(Noon);
        var countdown = new SceneObject("countdown").Add<CountdownLabel>();
        countdown.RunFor(TwoHours);

        client.Account.SetServerDateNow(Noon.AddHours(1));
        client.Step();
        Assert.True(countdown.IsRunning);

        client.Account.SetServerDateNow(Noon.AddHours(3));
        client.Step();
        Assert.False(countdown.IsRunning);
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

    /// <summary>Usually, a recharge fills up the keys for daily dungeons.</summary>
    [Fact]
    public void The_first_recharge_of_a_key_that_the_account_never_had_adds_only_one()
    {
        using var client = new AccountClient();

        // The account has no record of this key yet, so there is nothing to fill up. It gets a record with one key.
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
    public void A_reply_can_contain_the_new_amounts_of_resources()
    {
        using var client = new AccountClient();
        var account = client.Account;
        account.SetResources(odin, 7);

        // The row of odin has no amount, so odin stays as it is.
        string rows = $"Type={(int)gold}, Count=250; Type={(int)ice_halcon}, Count=5; Type={(int)odin}";
        account.OnAPI_RESOURCE_UPDATE(Table(rows));

        Assert.Equal(250, account.a_lGold);
        Assert.Equal(5, account.GetMineral(KQ_MineralType.icehalcon));
        Assert.Equal(7, account.a_lOdin);
    }

    [Fact]
    public void If_a_reply_contains_a_resource_twice_the_last_amount_counts()
    {
        using var client = new AccountClient();

        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=900; Type={(int)gold}, Count=250"));

        Assert.Equal(250, client.Account.a_lGold);
    }

    [Fact]
    public void A_reply_can_contain_what_is_added_to_a_resource()
    {
        using var client = new AccountClient();
        client.Account.SetResources(gold, 250);

        // The player has paid 50 gold.
        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=-50"), bAdd: true);

        Assert.Equal(200, client.Account.a_lGold);
    }

    [Fact]
    public void A_reply_sets_the_time_when_a_resource_was_recharged()
    {
        using var client = new AccountClient();

        // For the service, this time has the name MaxTime.
        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, MaxTime=2030-02-03 04:05:06; Type={(int)odin}"));

        Assert.Equal(new DateTime(2030, 2, 3, 4, 5, 6), client.Account.GetResourceChargeTime(gold));

        // The row of odin contains no time, so the last recharge counts as very long ago.
        Assert.Equal(DateTime.MinValue, client.Account.GetResourceChargeTime(odin));
    }

    [Fact]
    public void A_mission_counts_the_gold_that_the_player_earns_but_not_what_they_spend()
    {
        using var client = new AccountClient();
        client.GiveMissions((KQ_MissionConditionType.earn_gold, 1000));
        client.Account.SetResources(gold, 100);

        // The player earns 150 gold. This reply contains the new amount.
        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=250"));

        // Then the player spends 50 gold. This reply contains only the difference.
        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)gold}, Count=-50"), bAdd: true);

        Assert.Equal(150, KQ_MissionMGR.a_inst.Missions.Single().a_iProgressValue);
    }

    /// <summary>Halcons are a currency, with a kind for each element.</summary>
    [Fact]
    public void A_mission_counts_the_halcons_that_the_player_earns_but_not_what_they_spend()
    {
        using var client = new AccountClient();
        client.GiveMissions((KQ_MissionConditionType.earn_halcon, 1000));
        client.Account.SetResources(fire_halcon, 10);

        // With one reply, the player earns 5 ice halcons, and spends 3 fire halcons.
        client.Account.OnAPI_RESOURCE_UPDATE(
            Table($"Type={(int)ice_halcon}, Count=5; Type={(int)fire_halcon}, Count=7")
        );

        Assert.Equal(5, KQ_MissionMGR.a_inst.Missions.Single().a_iProgressValue);
    }

    [Fact]
    public void A_mission_is_complete_and_has_a_reward_to_claim_when_its_goal_is_reached()
    {
        using var client = new AccountClient();
        client.GiveMissions((KQ_MissionConditionType.earn_halcon, 5));
        var mission = KQ_MissionMGR.a_inst.Missions.Single();

        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)ice_halcon}, Count=4"));
        Assert.False(mission.a_bComplete);
        Assert.False(client.Account.a_bMissionArchive);

        client.Account.OnAPI_RESOURCE_UPDATE(Table($"Type={(int)ice_halcon}, Count=5"));
        Assert.True(mission.a_bComplete);

        // The account remembers whether any mission has a reward to claim.
        Assert.True(client.Account.a_bMissionArchive);
    }

    /// <summary>Groups of resources, such as minerals or keys, also have their own enums, which count from 0.</summary>
    [Fact]
    public void The_amount_of_a_resource_can_also_be_read_with_the_enum_of_its_group()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        GiveDifferentAmountOfEachResource(account);

        // These are the last resources of their groups. They show that each group begins and ends at the right place.
        Assert.Equal(account.GetResources(costume_stone), account.GetMineral(KQ_MineralType.costumestone));
        Assert.Equal(account.GetResources(dark_halcon), account.GetElementalHalcon(KQ_ElementType.Dark));
        Assert.Equal(account.GetResources(Plunder_key), account.GetKey(KQ_KeyType.Plunder));
        Assert.Equal(account.GetResources(suppress_boost), account.GetBoost(KQ_BoostType.Suppression));
        Assert.Equal(
            account.GetResources(ancient_change_ticket),
            account.GetAncientResources(KQ_AncientResourcesType.ticket)
        );
    }

    [Fact]
    public void The_resource_after_the_end_of_a_group_cannot_be_read_with_the_enum_of_the_group()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        GiveDifferentAmountOfEachResource(account);

        // The account has some of each resource, but these methods only read their own group.
        Assert.Equal(0, account.GetMineral(KQ_MineralType.costumestone + 1));
        Assert.Equal(0, account.GetElementalHalcon(KQ_ElementType.Dark + 1));
        Assert.Equal(0, account.GetKey(KQ_KeyType.Plunder + 1));
    }

    [Fact]
    public void GetCharacterDB_creates_a_hero_if_the_slot_is_empty_but_GetCharDB_only_searches()
    {
        using var client = new AccountClient(loaded: false);
        var account = client.Account;
        Assert.Null(account.GetCharDB(btSlot: 1));

        var hero = account.GetCharacterDB(btSlot: 1);

        Assert.NotNull(hero);
        Assert.Same(hero, account.GetCharDB(btSlot: 1));
    }

    [Fact]
    public void A_new_hero_has_the_class_of_their_slot_and_a_basic_attack_but_no_number_yet()
    {
        using var client = new AccountClient(loaded: false);

        // This creates a hero. Each slot belongs to a class, and this one to the saber.
        var hero = client.Account.GetCharacterDB(btSlot: 1)!;

        Assert.Equal(KQ_ClassType.saber, (KQ_ClassType)hero.a_vClassData!.a_iID);
        Assert.NotNull(hero.GetSKILL(KQ_SkillSLOT.basic_attack));

        // The service gives the number when the player confirms the hero.
        Assert.Equal(0, hero.a_lSerialNO);
    }

    [Fact]
    public void Without_a_selected_slot_there_is_no_hero()
    {
        // No account is loaded, so no slot is selected.
        using var client = new AccountClient(loaded: false);

        Assert.Null(client.Account.GetCharacterDB());
    }

    [Fact]
    public void A_slot_that_does_not_exist_cannot_be_selected()
    {
        using var client = new AccountClient(loaded: false);

        const byte MissingSlot = 5;
        bool isSelected = client.Account.ResetSlotIndex(MissingSlot);

        Assert.False(isSelected);
    }

    [Fact]
    public void An_account_file_on_the_device_replaces_the_data_of_the_service()
    {
        using var client = new AccountClient(loaded: false);
        // The game uses the file because it has the same version as the data of the service.
        WriteAccountFile(apiVersion: 1, gold: 40, heroNumber: 12);

        client.Run(client.Account.Load(client.CountedCallback));

        Assert.Equal(40, client.Account.a_lGold);
        Assert.Equal(12, client.Account.Heroes.Single().a_lSerialNO);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void An_account_file_that_does_not_select_a_slot_leaves_the_selected_slot_as_it_is()
    {
        using var client = new AccountClient(loaded: false);
        // The service selects slot 0. The file has a hero in slot 1, but does not say which slot is selected.
        WriteAccountFile(apiVersion: 1, gold: 40, heroNumber: 12);

        client.Run(client.Account.Load(onFinish: null));

        Assert.Equal(0, client.Account.a_btSlotIndex);
    }

    [Fact]
    public void An_account_file_of_another_version_is_ignored()
    {
        using var client = new AccountClient(loaded: false);
        // The data of the service has version 1, 100 gold and hero 11.
        WriteAccountFile(apiVersion: 2, gold: 40, heroNumber: 12);

        client.Run(client.Account.Load(onFinish: null));

        Assert.Equal(100, client.Account.a_lGold);
        Assert.Equal(11, client.Account.Heroes.Single().a_lSerialNO);
    }

    [Fact]
    public void Offline_the_account_is_loaded_only_from_the_account_file_which_can_have_any_version()
    {
        using var client = new AccountClient(loaded: false);
        // Online, the game would ignore a file of this version.
        WriteAccountFile(apiVersion: 2, gold: 40, heroNumber: 12);
        KQ_ResMGR.a_inst.a_bOFFLINE = true;

        client.Run(client.Account.Load(client.CountedCallback));

        Assert.Empty(client.Requests);
        Assert.Equal(40, client.Account.a_lGold);
        Assert.Equal(12, client.Account.Heroes.Single().a_lSerialNO);
        Assert.Equal(1, client.CallbackRuns);
    }

    [Fact]
    public void A_damaged_account_file_is_ignored()
    {
        using var client = new AccountClient(loaded: false);
        File.WriteAllText(KQ_AccountCtrl.m_strDataPath, "damaged");

        client.Run(client.Account.Load(client.CountedCallback));

        // The load has completed, with the amount that the service has sent.
        Assert.Equal(1, client.CallbackRuns);
        Assert.Equal(100, client.Account.a_lGold);
    }

    [Fact]
    public void A_hero_who_has_cleared_the_last_stage_of_a_chapter_is_in_the_next_chapter()
    {
        using var client = new AccountClient();
        var stages = KQ_GlobalChartMGR.a_inst.GetRows<KQ_StageData>(KQ_ChartType.Stage);
        var lastStage = stages.First(stage =>
            stage is { a_eType: KQ_StageType.mission, a_iChapter: 1, a_vNext.a_iChapter: 2 }
        );

        // "NotBad" is one of the results with which a hero can clear a stage.
        client.Account.LoadSTAGEs(Table($"Slot Index=0, Stage ID={lastStage.a_iID}, NotBad=1"));

        Assert.Equal(2, client.Account.GetCharDB(btSlot: 0)!.a_iChapterID);
    }

    [Fact]
    public void The_intro_is_needed_until_a_hero_has_cleared_the_first_stage()
    {
        const int FirstStage = 10100;
        using var client = new AccountClient();
        Assert.True(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());

        // "Good" is one of the results with which a hero can clear a stage.
        client.Account.LoadSTAGEs(Table($"Slot Index=0, Stage ID={FirstStage}, Good=1"));

        Assert.False(KQ_TutorialMGR.a_inst.NeedToPlayINTRO());
    }

    [Fact]
    public void Stages_that_do_not_exist_or_belong_to_no_hero_are_skipped()
    {
        const int FirstStage = 10100;
        using var client = new AccountClient();

        string ofMissingHero = $"Slot Index=1, Stage ID={FirstStage}";
        string unknown = "Slot Index=0, Stage ID=1";
        string valid = $"Slot Index=0, Stage ID={FirstStage}";
        bool isLoaded = client.Account.LoadSTAGEs(Table($"{ofMissingHero}; {unknown}; {valid}"));

        Assert.True(isLoaded);
        Assert.Equal([FirstStage], client.Account.GetCharDB(btSlot: 0)!.a_dicSTAGEs.Keys);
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
        bool isLoaded = client.Account.LoadSKILLs(Table($"{ofMissingHero}; {unknown}; {valid}"));

        Assert.True(isLoaded);
        Assert.Equal([skill], hero.a_dicSKILLs.Keys);
    }

    /// <summary>The game service needs the token of a device to send push messages to it.</summary>
    [Fact]
    public void After_two_logins_a_push_token_is_still_sent_only_once()
    {
        using var client = new AccountClient();
        var push = new PushService(isAvailable: true, isRepairable: false);
        Device.Current.Push = push;
        Device.Current.Language = DeviceLanguage.Korean;

        // After each login, the game begins to listen for tokens. Two listeners would send each token twice.
        KQ_GlobalChartMGR.a_inst.InitFCM();
        KQ_GlobalChartMGR.a_inst.InitFCM();
        push.Receive("a&b");
        client.Step(10);

        // The token comes after the number of the platform, and its "&" is escaped.
        const string Platform = "002";
        const int Korean = 23;
        Assert.Equal([$"kq_fcm.html?lAccNo=5&strToken={Platform}a%26b&iLangCode={Korean}"], client.Requests);
    }

    [Fact]
    public void An_empty_push_token_is_not_sent_to_the_game_service()
    {
        using var client = new AccountClient();
        var push = new PushService(isAvailable: true, isRepairable: false);
        Device.Current.Push = push;
        KQ_GlobalChartMGR.a_inst.InitFCM();

        push.Receive("");
        client.Step(10);

        Assert.Empty(client.Requests);
    }

    /// <summary>After each login, the game tries to repair a push service that is not available.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_push_token_is_sent_to_the_game_service_only_if_the_push_service_could_be_repaired(bool isRepairable)
    {
        using var client = new AccountClient();
        var push = new PushService(isAvailable: false, isRepairable);
        Device.Current.Push = push;

        // The game calls this after each login.
        KQ_GlobalChartMGR.a_inst.InitFCM();
        push.Receive("token");
        client.Step(10);

        bool isSent = client.Calls.Contains("kq_fcm");
        Assert.Equal(isRepairable, isSent);
    }

    /// <summary>Moves the time in steps that a float can add without rounding errors.</summary>
    private static void PassSeconds(AccountClient client, int seconds) =>
        client.Step(seconds * 4, secondsPerFrame: 0.25f);

    private static void GiveDifferentAmountOfEachResource(KQ_AccountCtrl account)
    {
        foreach (var type in Enum.GetValues<KQ_ResourceType>())
            account.SetResources(type, (int)type);
    }

    /// <summary>Writes the file that the game reads at the end of a load.</summary>
    private static void WriteAccountFile(int apiVersion, int gold, int heroNumber)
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

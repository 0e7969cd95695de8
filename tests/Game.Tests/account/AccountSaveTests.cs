using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how the whole account is saved: the first call begins the save, others send lists, and the last one commits.
/// After that, the game loads the account again.
/// </summary>
public sealed class AccountSaveTests : IDisposable
{
    private const string PlayedOnOtherDevice = "text_key_change_device";
    private const string Continue = "text_key_ui_continue";

    // All calls of a save. Calls for items, skills and stages are missing because the hero has none.
    private static readonly KQ_API[] SaveCalls =
    [
        kq_begin_save,
        kq_save_acc,
        kq_save_resource,
        kq_save_char,
        kq_commit_save,
        kq_load_acc,
        kq_load_data,
        kq_guild_load,
    ];

    private readonly AccountClient client = new();

    /// <summary>Calls of a save, with replies after which the player has to decide whether to retry.</summary>
    public static TheoryData<KQ_API, string> CallsWithUselessReplies
    {
        get
        {
            string emptyList = ListReply();
            string listWithFailure = ListReply(-3, -1, 0);
            string incomplete = ListReply(0)[..20];
            string withoutResult = Reply("");
            return new()
            {
                { kq_begin_save, Reply("Result=-1") },
                { kq_save_acc, Reply("Result=-2") },
                { kq_save_resource, emptyList },
                { kq_save_resource, listWithFailure },
                { kq_save_char, incomplete },
                { kq_commit_save, withoutResult },
            };
        }
    }

    private static int AnyCostume =>
        KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem).First().a_iID;

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_save_sends_all_lists_that_are_not_empty_and_then_loads_the_account()
    {
        // The list of cleared stages stays empty, so there is no call for stages.
        GiveItemsAndSkills();

        client.Run(Account.Save(onFinish: null));

        // After the commit, the game loads what the service has saved, for example the numbers of new heroes.
        Assert.Equal(
            [
                "kq_begin_save",
                "kq_save_acc",
                "kq_save_resource",
                "kq_save_char",
                "kq_save_item",
                "kq_save_skill",
                "kq_commit_save",
                "kq_load_acc",
                "kq_load_data",
                "kq_guild_load",
            ],
            client.Calls
        );
    }

    [Fact]
    public void After_a_save_its_callback_has_run_once_and_the_player_can_use_the_account()
    {
        client.Run(Account.Save(client.CountedCallback));

        Assert.Equal(1, client.CallbackRuns);
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void A_save_sends_gold_and_all_points_and_keys_that_recharge()
    {
        client.Run(Account.Save(onFinish: null));

        // The account had only gold, which has the number 1. The save has added all points and keys that recharge,
        // which have the numbers from 301 on.
        const string ResourceType = "v4";
        Assert.Equal(
            ["1", "301", "302", "303", "304", "305", "306", "307"],
            SentValues(kq_save_resource, ResourceType)
        );
    }

    [Fact]
    public void A_save_sends_the_heroes_of_all_slots()
    {
        // The account has a hero in slot 0. This creates another one in slot 2.
        Account.GetCharacterDB(btSlot: 2);

        client.Run(Account.Save(onFinish: null));

        const string Slot = "v4";
        Assert.Equal(["0", "2"], SentValues(kq_save_char, Slot));
    }

    [Fact]
    public void A_save_sends_the_numbers_of_the_account_and_of_each_hero()
    {
        const int NumberOfFirstHero = 11;
        Assert.Equal(NumberOfFirstHero, Account.GetCharacterDB()!.a_lSerialNO);
        // This creates another hero. The service gives new heroes their number later.
        Account.GetCharacterDB(btSlot: 2);

        client.Run(Account.Save(onFinish: null));

        const string AccountNumber = "v3";
        const string HeroNumber = "v5";
        Assert.Equal([$"{Account.a_lSerialNO}", $"{Account.a_lSerialNO}"], SentValues(kq_save_char, AccountNumber));
        Assert.Equal([$"{NumberOfFirstHero}", "0"], SentValues(kq_save_char, HeroNumber));
    }

    /// <summary>Heroes have several gear sets, and can equip other items in each of them.</summary>
    [Fact]
    public void A_save_tells_in_which_gear_sets_an_item_is_equipped()
    {
        // The hero is using the first gear set, so the items are equipped in that one.
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(Account.GetCharacterDB());

        client.Run(Account.Save(onFinish: null));

        const string EquippedInFirstSet = "v13";
        const string EquippedInSecondSet = "v14";
        Assert.Equal("1", SentValues(kq_save_item, EquippedInFirstSet)[0]);
        Assert.Equal("0", SentValues(kq_save_item, EquippedInSecondSet)[0]);
    }

    [Fact]
    public void A_save_tells_to_which_hero_a_skill_belongs_and_whether_it_is_equipped()
    {
        // The hero in slot 0 has no skills. This creates a hero in slot 2, who has some.
        Account.GetCharacterDB(btSlot: 2);

        client.Run(Account.Save(onFinish: null));

        const string Slot = "v4";
        const string IsEquipped = "v7";
        Assert.Equal("2", SentValues(kq_save_skill, Slot)[0]);
        Assert.Contains("1", SentValues(kq_save_skill, IsEquipped));
    }

    [Theory]
    [MemberData(nameof(CallsWithUselessReplies))]
    public void Retry_continues_a_save_with_the_call_that_has_failed(KQ_API call, string uselessReply)
    {
        // The game cannot use the reply, so it asks the player whether to retry.
        client.PlanReply(call, uselessReply);
        var save = client.StartCoroutine(Account.Save(client.CountedCallback));

        var callsAfterRetry = AnswerAndReturnNextCalls(save, ConnectionError, answer: Retry);

        // The calls before the failed one have succeeded, so they are not repeated.
        Assert.Equal(SaveCalls.SkipWhile(each => each != call), callsAfterRetry);
    }

    [Fact]
    public void A_player_can_take_the_account_over_from_another_device_at_the_beginning_of_a_save()
    {
        // Another device has the account, so the service refuses the first call of the save.
        const int HeldByOtherDevice = -2;
        client.PlanReply(kq_begin_save, Reply($"Result={HeldByOtherDevice}"));
        var save = client.StartCoroutine(Account.Save(client.CountedCallback));

        var callsAfterAnswer = AnswerAndReturnNextCalls(save, PlayedOnOtherDevice, answer: Continue);

        // The game reports the device to the service. The save then goes on with its second call.
        Assert.Equal([kq_chg_device, .. SaveCalls.Skip(1)], callsAfterAnswer);
    }

    [Fact]
    public void A_player_can_take_the_account_back_from_another_device_at_the_end_of_a_save()
    {
        // Another device has taken the account over during the save, so the service refuses to commit the save.
        const int HeldByOtherDevice = -3;
        client.PlanReply(kq_commit_save, Reply($"Result={HeldByOtherDevice}"));
        var save = client.StartCoroutine(Account.Save(client.CountedCallback));

        var callsAfterAnswer = AnswerAndReturnNextCalls(save, PlayedOnOtherDevice, answer: Continue);

        // The game reports the device to the service. The data was sent before, so the save goes on with the commit.
        Assert.Equal([kq_chg_device, .. SaveCalls.SkipWhile(call => call != kq_commit_save)], callsAfterAnswer);
    }

    [Fact]
    public void If_the_player_ignores_that_a_save_has_failed_the_account_must_be_loaded_again()
    {
        // The service does not reply when the game sends the heroes, so the game asks the player whether to retry.
        client.PlanReply(kq_save_char, NoReply);
        var save = client.StartCoroutine(Account.Save(client.CountedCallback));
        client.WaitForMessageBox(ConnectionError);

        client.TapButton(Ignore);
        client.WaitForEndOf(save);

        // Nobody knows what the service has saved, so the account is no longer in sync.
        Assert.False(Account.a_bDBSync);
        AssertThatSaveEndedAfter("kq_save_char");
    }

    [Fact]
    public void If_the_screen_closes_after_a_save_has_failed_the_account_must_be_loaded_again()
    {
        client.PlanReply(kq_save_char, NoReply);
        var save = client.StartCoroutine(Account.Save(client.CountedCallback));
        client.WaitForMessageBox(ConnectionError);

        client.ChangeScene();
        client.WaitForEndOf(save);

        Assert.False(Account.a_bDBSync);
        AssertThatSaveEndedAfter("kq_save_char");
    }

    /// <summary>At its end, a save loads the heroes again, but not their costumes.</summary>
    [Fact]
    public void A_costume_stays_equipped_in_its_gear_set_when_the_account_is_saved()
    {
        // The hero has equipped a costume in set 1, but is using set 0.
        client.PlanReply(kq_load_costume, Reply($"Slot Index=0, Item ID={AnyCostume}, GUID=4, Upgrade=1, Gear SET1=1"));
        client.Run(Account.Load(onFinish: null));

        client.Run(Account.Save(onFinish: null));

        var hero = Account.GetCharacterDB()!;
        var costume = hero.a_vCOSTUMEITEMs.Single();
        Assert.True(hero.IsCostumeEquipped(costume, KQ_GearSetType.set_1));

        // This asks about the set that the hero is using.
        Assert.False(hero.IsCostumeEquipped(costume));
    }

    [Fact]
    public void A_costume_of_a_hero_who_does_not_exist_is_ignored()
    {
        // The account has only one hero, in slot 0.
        string costumeOfHero = $"Slot Index=0, Item ID={AnyCostume}, GUID=4";
        string costumeOfMissingHero = $"Slot Index=1, Item ID={AnyCostume}, GUID=3";
        client.PlanReply(kq_load_costume, Reply($"{costumeOfMissingHero}; {costumeOfHero}"));

        client.Run(Account.Load(onFinish: null));

        var costume = Assert.Single(Account.GetCharacterDB()!.a_vCOSTUMEITEMs);
        Assert.Equal(4, costume.a_lGUID);
    }

    /// <summary>Gives the hero equipped items, and creates a hero in the last slot, who has skills.</summary>
    private void GiveItemsAndSkills()
    {
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(Account.GetCharacterDB());
        Account.GetCharacterDB(btSlot: 2);
    }

    /// <summary>Returns one column of the list that a call has sent.</summary>
    private List<string> SentValues(KQ_API call, string column)
    {
        string request = client.Requests.Single(request => request.StartsWith($"{call}."));
        var rows = JsonNode.Parse(Uri.UnescapeDataString(request.Split("DATA=")[1]))!;
        return [.. rows.Select(row => KQ_JSONCtrl.GetString(row, column) ?? "")];
    }

    /// <summary>
    /// Waits for a question, answers it, and checks that the save succeeds. Returns all calls since the answer.
    /// </summary>
    private IEnumerable<KQ_API> AnswerAndReturnNextCalls(Coroutine save, string question, string answer)
    {
        client.WaitForMessageBox(question);
        int callsBefore = client.Requests.Count;
        client.TapButton(answer);
        client.WaitForEndOf(save);
        Assert.Equal(1, client.CallbackRuns);
        Assert.True(Account.IsSyncAPI());
        return client.Calls.Skip(callsBefore).Select(Enum.Parse<KQ_API>);
    }

    /// <summary>
    /// Checks that the save has sent nothing after this call, that its callback has run, and that another request could
    /// start now.
    /// </summary>
    private void AssertThatSaveEndedAfter(string lastCall)
    {
        Assert.Equal(lastCall, client.Calls.Last());
        Assert.Equal(1, client.CallbackRuns);
        Assert.False(Account.m_bAPIProcess);
    }
}

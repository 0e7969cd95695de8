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

    /// <summary>Replies after which the player has to decide whether to retry.</summary>
    public static TheoryData<KQ_API, string> Failures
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

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_save_sends_all_lists_that_are_not_empty_and_then_loads_the_account()
    {
        // The list of cleared stages stays empty, so there is no call for stages.
        GiveItemsAndSkills();

        client.Run(Account.Save(client.Completion));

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
        Assert.Equal(1, client.Completions);

        // After that, the player can change the account again.
        Assert.True(Account.IsSyncAPI());
    }

    [Fact]
    public void A_save_sends_gold_and_all_points_and_keys_that_recharge()
    {
        client.Run(Account.Save(onFinish: null));

        // Gold has the number 1, and the points and keys have the numbers from 301 on.
        const string ResourceType = "v4";
        Assert.Equal(
            ["1", "301", "302", "303", "304", "305", "306", "307"],
            SentValues(kq_save_resource, ResourceType)
        );
    }

    [Fact]
    public void A_save_sends_the_heroes_of_all_slots()
    {
        // The account has the hero 11 in its first slot. This creates a second hero, who is new, so the service has not
        // given them a number yet.
        Account.GetCharacterDB(btSlot: 2);

        client.Run(Account.Save(onFinish: null));

        const string AccountNumber = "v3";
        const string Slot = "v4";
        const string HeroNumber = "v5";
        Assert.Equal([$"{Serial}", $"{Serial}"], SentValues(kq_save_char, AccountNumber));
        Assert.Equal(["0", "2"], SentValues(kq_save_char, Slot));
        Assert.Equal(["11", "0"], SentValues(kq_save_char, HeroNumber));
    }

    [Fact]
    public void A_save_tells_which_items_and_skills_are_equipped()
    {
        // The first hero gets equipped items, and a new hero in slot 2 gets skills.
        GiveItemsAndSkills();

        client.Run(Account.Save(onFinish: null));

        // Items have a column for each gear set. The hero uses the first set.
        const string EquippedInFirstSet = "v13";
        const string EquippedInSecondSet = "v14";
        Assert.Equal("1", SentValues(kq_save_item, EquippedInFirstSet)[0]);
        Assert.Equal("0", SentValues(kq_save_item, EquippedInSecondSet)[0]);

        // The skills belong to the new hero.
        const string Slot = "v4";
        const string IsEquipped = "v7";
        Assert.Equal("2", SentValues(kq_save_skill, Slot)[0]);
        Assert.Contains("1", SentValues(kq_save_skill, IsEquipped));
    }

    [Theory]
    [MemberData(nameof(Failures))]
    public void Retry_repeats_the_call_that_has_failed_and_continues_from_there(KQ_API call, string reply)
    {
        // The game cannot use this reply, so it asks the player whether to retry.
        client.Plan(call, reply);
        var save = client.Begin(Account.Save(client.Completion));

        // Of all calls of a save, those before the failed one have succeeded, so they are not repeated.
        Assert.Equal(SaveCalls.SkipWhile(each => each != call), CallsAfter(ConnectionError, Retry, save));
    }

    [Fact]
    public void A_save_continues_here_if_the_player_takes_the_account_over_from_another_device()
    {
        const int HeldByOtherDevice = -2;
        // The first call of the save is refused.
        client.Plan(kq_begin_save, Reply($"Result={HeldByOtherDevice}"));
        var save = client.Begin(Account.Save(client.Completion));

        // The game reports the new device. That replaces the first call of the save.
        Assert.Equal([kq_chg_device, .. SaveCalls.Skip(1)], CallsAfter(PlayedOnOtherDevice, Continue, save));
    }

    [Fact]
    public void A_save_is_committed_if_the_player_takes_the_account_back_from_another_device()
    {
        const int HeldByOtherDevice = -3;
        // The last call of the save, which makes it valid, is refused.
        client.Plan(kq_commit_save, Reply($"Result={HeldByOtherDevice}"));
        var save = client.Begin(Account.Save(client.Completion));

        Assert.Equal(
            // Everything has been sent before, so only the commit is repeated.
            [kq_chg_device, .. SaveCalls.SkipWhile(call => call != kq_commit_save)],
            CallsAfter(PlayedOnOtherDevice, Continue, save)
        );
    }

    /// <summary>
    /// The service does not reply to a call of the save, so the game asks the player whether to retry. Without a retry,
    /// nobody knows what the service has saved.
    /// </summary>
    [Fact]
    public void A_save_whose_failure_the_player_ignores_completes_but_leaves_the_account_out_of_sync() =>
        CheckThatAFailedSaveEndsOutOfSyncAfter(() => client.TapButton(Ignore));

    /// <summary>
    /// The service does not reply to a call of the save, so the game asks the player whether to retry. Without a retry,
    /// nobody knows what the service has saved.
    /// </summary>
    [Fact]
    public void A_failed_save_whose_screen_closes_completes_but_leaves_the_account_out_of_sync() =>
        CheckThatAFailedSaveEndsOutOfSyncAfter(client.ChangeScene);

    [Fact]
    public void A_hero_keeps_costumes_and_their_gear_sets_when_the_account_is_saved()
    {
        int item = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem).First().a_iID;
        string costumeOfMissingHero = $"Slot Index=1, Item ID={item}, GUID=3";
        // The hero has equipped this costume in the second gear set. These sets are counted from 0.
        string ownCostume = $"Slot Index=0, Item ID={item}, GUID=4, Upgrade=1, Gear SET1=1";
        client.Plan(kq_load_costume, Reply($"{costumeOfMissingHero}; {ownCostume}"));
        client.Run(Account.Load(onFinish: null));

        client.Run(Account.Save(onFinish: null));

        // There is no hero in slot 1, so the first costume was ignored.
        var hero = Account.GetCharacterDB()!;
        var costume = Assert.Single(hero.a_vCOSTUMEITEMs);
        Assert.Equal(4, costume.a_lGUID);
        Assert.True(hero.IsCostumeEquipped(costume, KQ_GearSetType.set_1));

        // The hero is using the first gear set, in which the costume is not equipped.
        Assert.False(hero.IsCostumeEquipped(costume));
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
    private IEnumerable<KQ_API> CallsAfter(string question, string answer, Coroutine save)
    {
        client.WaitForBox(question);
        int callsBefore = client.Requests.Count;
        client.TapButton(answer);
        client.Finish(save);
        Assert.Equal(1, client.Completions);
        Assert.True(Account.IsSyncAPI());
        return client.Calls.Skip(callsBefore).Select(Enum.Parse<KQ_API>);
    }

    private void CheckThatAFailedSaveEndsOutOfSyncAfter(Action giveUp)
    {
        // The list of heroes is lost, so the game asks the player what to do.
        client.Plan(kq_save_char, Lost);
        var save = client.Begin(Account.Save(client.Completion));
        client.WaitForBox(ConnectionError);

        giveUp();
        client.Finish(save);

        // Nothing else was sent. The save is over, but nobody knows what the service has saved.
        Assert.Equal("kq_save_char", client.Calls.Last());
        Assert.Equal(1, client.Completions);
        Assert.False(Account.a_bDBSync);
        Assert.False(Account.m_bAPIProcess);
    }
}

using Orvane.Game;
using Orvane.Peer;
using static Orvane.Peer.ResultCode;
using static Orvane.Wire.KQ_API;
using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Service.Tests;

/// <summary>
/// Tests who may use an account. Players sign in with a name or with their device, and only one device at a time can
/// change an account.
/// </summary>
public sealed class AccountCallTests : IDisposable
{
    /// <summary>The device on which the owner of the tested account plays.</summary>
    private const string Home = "home";
    private const string OtherDevice = "other";

    private const string Owner = "user";
    private const string Somebody = "somebody else";

    private readonly TempFolder folder = new();
    private readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false });
    private readonly LocalService service;
    private readonly long account;

    public AccountCallTests()
    {
        service = new LocalService(folder.Path, Repository.BuiltContent);
        account = LogIn(Home, Owner);
    }

    private enum NicknameResult
    {
        Saved = ResultCode.Success,
        Taken = -3,
        Invalid = -4,
    }

    public void Dispose()
    {
        using (folder)
        using (service)
        using (http)
            Assert.Empty(service.Errors);
    }

    [Fact]
    public void A_device_on_which_the_owner_has_not_signed_in_can_neither_read_nor_change_an_account()
    {
        // The other device belongs to another player, who has an account of their own.
        LogIn(OtherDevice, Somebody);
        KQ_API[] calls =
        [
            kq_load_nick,
            kq_save_nick,
            kq_load_acc,
            kq_chg_device,
            kq_load_data,
            kq_begin_update,
            kq_begin_save,
            kq_save_acc,
            kq_commit_save,
            kq_create_char,
            kq_character_select,
            kq_delete_account,
            kq_load_resource,
            kq_guild_load,
            kq_fcm,
            kq_commit_update_mission,
        ];

        Assert.All(calls, call =>
        {
            var reply = Call(OtherDevice, call, [.. CallTable.ParametersOf(call).Select(ValueOf)]);
            Assert.Equal(Refused, ResultOf(reply));
            // The data of the account would be in this table.
            Assert.Null(reply["table1"]);
        });

        // The request names the device of the owner, but that does not prove that it comes from there.
        string ValueOf(string parameter) =>
            parameter switch
            {
                "lAccNo" => $"{account}",
                "strDeviceID" => Home,
                _ => "1",
            };
    }

    [Fact]
    public void Nobody_can_upload_resources_for_an_account_or_sign_in_to_it_from_another_device()
    {
        LogIn(OtherDevice, Somebody);

        // This list sets the gold of the account.
        string resources = $$"""[{"v3":"{{account}}","v4":"1","v5":"1"}]""";

        Assert.Equal(Refused, ResultOf(Call(OtherDevice, kq_save_resource, "01", resources)));

        // An account without a name belongs to the device itself.
        Assert.Equal(Refused, ResultOf(CallLogin(OtherDevice, Home, KQ_AccountType.device)));
        // Another device cannot give the account to somebody else either.
        Assert.Equal(Refused, MoveAccount(OtherDevice, Owner, KQ_AccountType.google, newOwner: "thief"));
    }

    [Fact]
    public void Only_the_active_device_of_a_player_can_change_or_delete_the_account()
    {
        const int OtherDeviceIsActive = -2;

        // The player signs in on another device, but has not decided yet to go on there.
        LogIn(OtherDevice, Owner);
        // With the id of the active device, another device could pretend to be that one.
        Assert.NotEqual(Home, Get(LoadAccount(OtherDevice), "Device ID"));
        Assert.Equal(OtherDeviceIsActive, BeginUpdate(OtherDevice, number: 1));
        Assert.Equal(Refused, ResultOf(CreateHero(OtherDevice, account)));
        Assert.Equal(Refused, ResultOf(Call(OtherDevice, kq_delete_account, account)));

        // The player goes on with the other device.
        Call(OtherDevice, kq_chg_device, "01", OtherDevice, account);
        Assert.Equal(OtherDeviceIsActive, ResultOf(Call(Home, kq_begin_save, "01", Home, account)));
        const int OtherDeviceIsActiveAtCommit = -3;
        Assert.Equal(OtherDeviceIsActiveAtCommit, ResultOf(Call(Home, kq_commit_save, "01", Home, account)));

        // The other device can now delete the account, so the next login creates a new one.
        BeginUpdate(OtherDevice, number: 2);
        Assert.Equal(Success, ResultOf(Call(OtherDevice, kq_delete_account, account)));
        Assert.NotEqual(account, LogIn(OtherDevice, Owner));
    }

    [Fact]
    public void A_nickname_must_be_short_plain_and_unique()
    {
        const string Taken = "Aldric";
        const string InvisibleLetters = "\u3164\u3164";
        long other = LogIn(OtherDevice, Somebody);
        Assert.Equal(NicknameResult.Saved, SaveNickname(Home, account, Taken));

        // The first name only differs in its capitals. The others are too short or long, or not plain.
        Assert.Equal(NicknameResult.Taken, SaveNickname(OtherDevice, other, "aLDRIC"));
        Assert.Equal(NicknameResult.Invalid, SaveNickname(OtherDevice, other, "A"));
        Assert.Equal(NicknameResult.Invalid, SaveNickname(OtherDevice, other, "ThirteenChars"));
        Assert.Equal(NicknameResult.Invalid, SaveNickname(OtherDevice, other, "[FF0000]GM"));
        Assert.Equal(NicknameResult.Invalid, SaveNickname(OtherDevice, other, "Line\n"));
        Assert.Equal(NicknameResult.Invalid, SaveNickname(OtherDevice, other, InvisibleLetters));

        // Korean letters and digits are allowed.
        Assert.Equal(NicknameResult.Saved, SaveNickname(OtherDevice, other, "용사1"));
    }

    /// <summary>
    /// Some systems write a letter as several characters. The last case is the angstrom sign, which looks like one.
    /// </summary>
    [Theory]
    [InlineData("용감한", "\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB")]
    [InlineData("Việt", "Vie\u0323\u0302t")]
    [InlineData("Việt", "Vi\u00EA\u0323t")]
    [InlineData("Åse", "\u212Bse")]
    public void A_name_is_unique_and_found_in_every_Unicode_form(string usualForm, string otherForm)
    {
        long other = LogIn(OtherDevice, Somebody);
        Assert.Equal(NicknameResult.Saved, SaveNickname(Home, account, otherForm));

        // Another player can neither take the name nor miss it in a search, whichever form they type.
        foreach (string name in new[] { usualForm, otherForm })
        {
            Assert.Equal(NicknameResult.Taken, SaveNickname(OtherDevice, other, name));
            var foundPlayer = Call(OtherDevice, kq_friendfind, "01", name)["table0"]![0];
            Assert.Equal(account, GetLONG(foundPlayer, "Account No"));
        }
    }

    [Fact]
    public void The_account_of_a_device_moves_to_the_signed_in_player_unless_they_already_have_one()
    {
        // Players who have not signed in with a name use the account of their device.
        long accountOfDevice = SerialOf(CallLogin(OtherDevice, OtherDevice, KQ_AccountType.device));

        // The owner already has an account, and keeps it.
        Assert.Equal(Success, MoveAccount(OtherDevice, OtherDevice, KQ_AccountType.device, newOwner: Owner));
        Assert.Equal(account, LogIn(OtherDevice, Owner));

        // The newcomer has none, and gets that of the device.
        Assert.Equal(Success, MoveAccount(OtherDevice, OtherDevice, KQ_AccountType.device, newOwner: "newcomer"));
        Assert.Equal(accountOfDevice, LogIn(OtherDevice, "newcomer"));
    }

    [Fact]
    public void Creating_a_hero_needs_an_existing_slot_class_and_element()
    {
        // None of these slots, classes and elements exists.
        Assert.Equal(Refused, ResultOf(CreateHero(Home, account, slot: 3)));
        Assert.Equal(Refused, ResultOf(CreateHero(Home, account, heroClass: 0)));
        Assert.Equal(Refused, ResultOf(CreateHero(Home, account, heroClass: 5)));
        Assert.Equal(Refused, ResultOf(CreateHero(Home, account, element: 255)));

        // None of these calls has created a hero.
        Assert.Equal(Refused, SelectHero(slot: 0));
        Assert.Equal(Refused, SelectHero(slot: 3));

        int SelectHero(int slot) => ResultOf(Call(Home, kq_character_select, "01", Home, account, slot));
    }

    [Fact]
    public void An_upload_changes_preferences_when_it_is_committed_but_never_resources()
    {
        const int FileVersion = 77;
        const int SlotWithoutHero = 2;
        const int NoSlot = 3;
        string resourcesBefore = LoadResources();

        // The preferences are the slot of the chosen hero and a version number.
        Call(Home, kq_save_acc, "01", Home, account, 1, SlotWithoutHero, FileVersion);
        string muchGold = $$"""{"v3":"{{account}}","v4":"1","v5":"999"}""";
        string manyAdventurePoints = $$"""{"v3":"{{account}}","v4":"301","v5":"999"}""";
        Call(Home, kq_save_resource, "01", $"[{muchGold},{manyAdventurePoints}]");

        // Before the commit, nothing has changed.
        Assert.Equal(0, GetINT(LoadAccount(Home), "File Version"));
        Assert.Equal(NoSlot, GetINT(LoadAccount(Home), "Slot Index"));

        Call(Home, kq_commit_save, "01", Home, account);
        Assert.Equal(FileVersion, GetINT(LoadAccount(Home), "File Version"));

        // A slot without a hero cannot be chosen.
        Assert.Equal(NoSlot, GetINT(LoadAccount(Home), "Slot Index"));
        Assert.Equal(resourcesBefore, LoadResources());

        string LoadResources() => Call(Home, kq_load_resource, "01", account).ToString();
    }

    [Fact]
    public void Mission_progress_counts_only_after_the_commit_and_is_loaded_with_the_account()
    {
        const int Mission = 2001;

        SendProgress(3, updateNumber: 1);
        Assert.Empty(LoadProgress());
        CommitMissions();
        Assert.Equal([3], LoadProgress());

        // Until the second commit, the old progress counts.
        SendProgress(5, updateNumber: 2);
        Assert.Equal([3], LoadProgress());
        CommitMissions();
        Assert.Equal([5], LoadProgress());

        // Nobody else can send missions for this account.
        Assert.Equal(Refused, ResultOf(Call(OtherDevice, kq_mission_update, "01", RowWith(progress: 9))));

        string RowWith(int progress)
        {
            string mission = $"""
                "v4":"{Mission}","v5":"{Mission}"
                """;
            return $$"""[{"v3":"{{account}}",{{mission}},"v6":"0","v7":"0","v8":"0","v9":"{{progress}}"}]""";
        }

        void SendProgress(int progress, int updateNumber)
        {
            BeginUpdate(Home, updateNumber);
            Call(Home, kq_mission_update, "01", RowWith(progress));
        }

        void CommitMissions()
        {
            var reply = Call(Home, kq_commit_update_mission, "01", Home, account);
            Assert.Equal(Mission, GetINT(reply["table1"]![0], "GUID"));
        }

        IEnumerable<int> LoadProgress() =>
            Call(Home, kq_load_data, "01", account).Rows("table11").Select(row => GetINT(row, "Progress"));
    }

    [Fact]
    public void Players_can_only_report_higher_balances_and_only_for_their_own_hero()
    {
        long hero = SerialNoOf(CreateHero(Home, account));
        long heroOfSomebody = SerialNoOf(CreateHero(OtherDevice, LogIn(OtherDevice, Somebody)));
        Assert.Equal(Success, Report(Home, hero, experience: 50, gold: 500));

        // These reports come from the wrong device, or are about the wrong hero.
        Assert.Equal(Refused, Report(OtherDevice, hero, experience: 60, gold: 600));
        Assert.Equal(Refused, Report(Home, heroOfSomebody, experience: 60, gold: 600));

        // In each of these, one balance is lower than before.
        Assert.Equal(Refused, Report(Home, hero, experience: 49, gold: 600));
        Assert.Equal(Refused, Report(Home, hero, experience: 60, gold: 499));
        Assert.Equal(Refused, Report(Home, hero, experience: 60, gold: long.MinValue));

        Assert.Equal(Success, Report(Home, hero, experience: 51, gold: 500));

        static long SerialNoOf(JsonNode reply) => GetLONG(reply["table0"]![0], "SerialNo");

        int Report(string device, long hero, long experience, long gold) =>
            ResultOf(Call(device, kq_save_stageresource_result, "01", account, hero, experience, gold, 0));
    }

    private static int ResultOf(JsonNode reply) => KQ_AccountCtrl.GetResultCode(reply);

    private static long SerialOf(JsonNode loginReply) => GetLONG(loginReply["table0"]![0], "Serial No");

    /// <summary>Signs in with a name, and returns the account. New players get a new one.</summary>
    private long LogIn(string device, string user) => SerialOf(CallLogin(device, user, KQ_AccountType.google));

    private JsonNode CallLogin(string device, string user, KQ_AccountType type) =>
        Call(device, kq_login, user, (int)type, "android");

    /// <summary>Gives an account to a player who has signed in with a name.</summary>
    private int MoveAccount(string device, string owner, KQ_AccountType ownerType, string newOwner) =>
        ResultOf(Call(device, kq_change_accid, owner, (int)ownerType, newOwner, (int)KQ_AccountType.google));

    private JsonNode LoadAccount(string device) => Call(device, kq_load_acc, "01", device, account)["table0"]![0]!;

    private int BeginUpdate(string device, int number) =>
        ResultOf(Call(device, kq_begin_update, "01", device, account, number, 0));

    private NicknameResult SaveNickname(string device, long account, string nickname) =>
        (NicknameResult)ResultOf(Call(device, kq_save_nick, account, Uri.EscapeDataString(nickname)));

    private JsonNode CreateHero(string device, long account, int slot = 0, int heroClass = 1, int element = 0) =>
        Call(device, kq_create_char, "01", device, account, slot, heroClass, element);

    private JsonNode Call(string device, KQ_API call, params object[] values)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, CallTable.Address(service.Address, call, values));
        request.Headers.Add(CallTable.DeviceHeader, device);
        using var response = http.Send(request);
        return JsonNode.Parse(new StreamReader(response.Content.ReadAsStream()).ReadToEnd())!;
    }
}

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
    private const string OwnersDevice = "home";
    private const string OtherDevice = "other";

    private const string Owner = "user";
    private const string Somebody = "somebody else";

    /// <summary>Calls that read or change the account which the request names.</summary>
    private static readonly KQ_API[] CallsForOneAccount =
    [
        kq_load_nick,
        kq_save_nick,
        kq_load_acc,
        kq_chg_device,
        kq_load_data,
        kq_begin_update,
        kq_begin_save,
        kq_save_acc,
        kq_save_resource,
        kq_commit_save,
        kq_create_char,
        kq_character_select,
        kq_delete_account,
        kq_load_resource,
        kq_guild_load,
        kq_fcm,
        kq_mission_update,
        kq_commit_update_mission,
    ];

    private readonly TempFolder folder = new();
    private readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false });
    private readonly LocalService service;
    private readonly long ownersAccount;

    public AccountCallTests()
    {
        service = new LocalService(folder.Path, Repository.BuiltContent);
        ownersAccount = LogIn(OwnersDevice, Owner);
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
    public void A_device_on_which_the_owner_has_never_signed_in_can_neither_read_nor_change_the_account()
    {
        // The other device belongs to somebody with an account of their own.
        LogIn(OtherDevice, Somebody);

        Assert.All(CallsForOneAccount, call =>
        {
            // The requests claim to come from the owner's device.
            var reply = Call(OtherDevice, call, CreateRequestOfOwnersDevice(call));
            Assert.Equal(Refused, ResultOf(reply));

            // The data of the account would be in this table.
            Assert.Null(reply["table1"]);
        });
    }

    [Fact]
    public void Nobody_can_sign_in_as_another_device_or_give_away_the_account_of_another_player()
    {
        LogIn(OtherDevice, Somebody);

        Assert.Equal(Refused, ResultOf(CallLogin(OtherDevice, user: OwnersDevice, KQ_AccountType.device)));
        Assert.Equal(Refused, MoveAccount(OtherDevice, owner: Owner, KQ_AccountType.google, newOwner: "thief"));
    }

    [Fact]
    public void Only_the_active_device_can_change_or_delete_the_account()
    {
        const int OtherDeviceIsActive = -2;
        const int OtherDeviceIsActiveAtCommit = -3;

        // The owner signs in on the other device, but has not decided yet to go on there.
        LogIn(OtherDevice, Owner);
        Assert.Equal(OtherDeviceIsActive, BeginUpdate(OtherDevice, number: 1));
        Assert.Equal(Refused, ResultOf(CreateHero(OtherDevice, ownersAccount)));
        Assert.Equal(Refused, DeleteAccount(OtherDevice));

        // The owner decides to go on there, so the account becomes active on the other device. Now the first device can
        // neither begin nor commit an upload.
        Call(OtherDevice, kq_chg_device, "01", OtherDevice, ownersAccount);
        var beginOfUpload = Call(OwnersDevice, kq_begin_save, "01", OwnersDevice, ownersAccount);
        Assert.Equal(OtherDeviceIsActive, ResultOf(beginOfUpload));
        Assert.Equal(OtherDeviceIsActiveAtCommit, ResultOf(CommitUploadOfOwnersDevice()));

        // The other device can even delete the account. After that, the next login creates a new one.
        BeginUpdate(OtherDevice, number: 2);
        Assert.Equal(Success, DeleteAccount(OtherDevice));
        Assert.NotEqual(ownersAccount, LogIn(OtherDevice, Owner));

        int DeleteAccount(string device) => ResultOf(Call(device, kq_delete_account, ownersAccount));
    }

    /// <summary>If another device knew the ID of the active one, it could pretend to be that device.</summary>
    [Fact]
    public void Other_devices_do_not_learn_the_ID_of_the_active_device()
    {
        LogIn(OtherDevice, Owner);

        Assert.NotEqual(OwnersDevice, Get(LoadAccount(OtherDevice), "Device ID"));
    }

    [Fact]
    public void A_nickname_must_be_short_plain_and_unique()
    {
        long other = LogIn(OtherDevice, Somebody);
        Assert.Equal(NicknameResult.Saved, SaveNickname(OwnersDevice, ownersAccount, "Aldric"));

        Assert.Equal(NicknameResult.Taken, TrySave("aLDRIC"));

        Assert.Equal(NicknameResult.Invalid, TrySave("A"));
        Assert.Equal(NicknameResult.Invalid, TrySave("ThirteenChars"));

        Assert.Equal(NicknameResult.Invalid, TrySave("[FF0000]GM")); // This would be shown in red.
        Assert.Equal(NicknameResult.Invalid, TrySave("Line\n"));
        Assert.Equal(NicknameResult.Invalid, TrySave("\u3164\u3164")); // These letters are invisible.

        // Letters and digits of other languages are allowed.
        Assert.Equal(NicknameResult.Saved, TrySave("용사1"));

        NicknameResult TrySave(string nickname) => SaveNickname(OtherDevice, other, nickname);
    }

    /// <summary>Unicode has several forms of some letters, which look the same.</summary>
    [Theory]
    [InlineData("Việt", "Vie\u0323\u0302t")] // A letter and two accents.
    [InlineData("Việt", "Vi\u00EA\u0323t")] // A letter with one accent, and another accent.
    [InlineData("용감한", "\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB")] // Single letters of each syllable.
    [InlineData("Åse", "\u212Bse")] // The sign for the unit of length called angstrom.
    public void A_nickname_is_taken_and_can_be_found_in_every_Unicode_form(string usualForm, string otherForm)
    {
        long other = LogIn(OtherDevice, Somebody);
        Assert.Equal(NicknameResult.Saved, SaveNickname(OwnersDevice, ownersAccount, otherForm));

        foreach (string nickname in new[] { usualForm, otherForm })
        {
            Assert.Equal(NicknameResult.Taken, SaveNickname(OtherDevice, other, nickname));

            var foundPlayer = Call(OtherDevice, kq_friendfind, "01", nickname)["table0"]![0];
            Assert.Equal(ownersAccount, GetLONG(foundPlayer, "Account No"));
        }
    }

    [Fact]
    public void The_account_of_a_device_moves_to_the_signed_in_player_unless_they_already_have_one()
    {
        const string Newcomer = "newcomer";

        // Players who have not signed in with a name use the account of their device. When they sign in, the game asks
        // the service to make it their own.
        long accountOfDevice = SerialOf(CallLogin(OtherDevice, OtherDevice, KQ_AccountType.device));

        // The owner already has an account, and keeps it.
        Assert.Equal(Success, MoveAccount(OtherDevice, owner: OtherDevice, KQ_AccountType.device, newOwner: Owner));
        Assert.Equal(ownersAccount, LogIn(OtherDevice, Owner));

        // The newcomer has none, and gets that of the device.
        Assert.Equal(Success, MoveAccount(OtherDevice, owner: OtherDevice, KQ_AccountType.device, newOwner: Newcomer));
        Assert.Equal(accountOfDevice, LogIn(OtherDevice, Newcomer));
    }

    [Fact]
    public void Creating_a_hero_needs_an_existing_slot_class_and_element()
    {
        const int UnknownSlot = 3;
        const int NoClass = 0;
        const int UnknownClass = 5;
        const int UnknownElement = 255;
        Assert.Equal(Refused, ResultOf(CreateHero(OwnersDevice, ownersAccount, slot: UnknownSlot)));
        Assert.Equal(Refused, ResultOf(CreateHero(OwnersDevice, ownersAccount, heroClass: NoClass)));
        Assert.Equal(Refused, ResultOf(CreateHero(OwnersDevice, ownersAccount, heroClass: UnknownClass)));
        Assert.Equal(Refused, ResultOf(CreateHero(OwnersDevice, ownersAccount, element: UnknownElement)));

        // So there is no hero whom the player could select.
        Assert.Equal(Refused, SelectHero(slot: 0));
        Assert.Equal(Refused, SelectHero(UnknownSlot));

        int SelectHero(int slot) =>
            ResultOf(Call(OwnersDevice, kq_character_select, "01", OwnersDevice, ownersAccount, slot));
    }

    /// <summary>
    /// Preferences are the slot of the selected hero and the version of the player's files. The game uploads them, and
    /// then asks the service to apply them, with a commit.
    /// </summary>
    [Fact]
    public void Uploaded_preferences_count_after_the_commit_except_for_a_slot_without_a_hero()
    {
        const int FileVersion = 77;
        const int SlotWithoutHero = 2;

        // The account has no hero yet, so no slot is selected.
        const int NoSlot = 3;

        UploadPreferences(SlotWithoutHero, FileVersion);
        Assert.Equal(0, GetINT(LoadAccount(OwnersDevice), "File Version"));
        Assert.Equal(NoSlot, GetINT(LoadAccount(OwnersDevice), "Slot Index"));

        CommitUploadOfOwnersDevice();
        Assert.Equal(FileVersion, GetINT(LoadAccount(OwnersDevice), "File Version"));
        Assert.Equal(NoSlot, GetINT(LoadAccount(OwnersDevice), "Slot Index"));

        CreateHero(OwnersDevice, ownersAccount, slot: 0);
        CreateHero(OwnersDevice, ownersAccount, slot: 1);
        foreach (int slot in (int[])[0, 1])
        {
            UploadPreferences(slot, FileVersion);
            CommitUploadOfOwnersDevice();
            Assert.Equal(slot, GetINT(LoadAccount(OwnersDevice), "Slot Index"));
        }
    }

    /// <summary>
    /// The game also uploads how much gold and other resources the player has. The service does not trust these
    /// numbers, and keeps its own.
    /// </summary>
    [Fact]
    public void Uploaded_resources_never_count()
    {
        string resourcesBefore = LoadResources();
        string newResources = $"[{RowOf(KQ_ResourceType.gold)},{RowOf(KQ_ResourceType.adv_point)}]";

        // Each upload begins with the player's preferences, and ends with a commit.
        UploadPreferences(slot: 0, fileVersion: 77);
        Call(OwnersDevice, kq_save_resource, "01", newResources);
        CommitUploadOfOwnersDevice();

        Assert.Equal(resourcesBefore, LoadResources());

        string LoadResources() => Call(OwnersDevice, kq_load_resource, "01", ownersAccount).ToString();

        string RowOf(KQ_ResourceType resource) =>
            $$"""{"v3":"{{ownersAccount}}","v4":"{{(int)resource}}","v5":"999"}""";
    }

    /// <summary>
    /// When a hero leaves a stage, the game reports how much experience and gold the hero should have now.
    /// </summary>
    [Fact]
    public void Reported_experience_and_gold_can_only_rise_and_only_for_the_own_hero()
    {
        long hero = SerialNoOf(CreateHero(OwnersDevice, ownersAccount));
        long heroOfSomebody = SerialNoOf(CreateHero(OtherDevice, LogIn(OtherDevice, Somebody)));
        var balance = Report(OwnersDevice, hero, experience: 50, gold: 500)["table1"];

        // Somebody else reports for this hero, or the owner for the hero of somebody else.
        Assert.Equal(Refused, ResultOf(Report(OtherDevice, hero, experience: 60, gold: 600)));
        Assert.Equal(Refused, ResultOf(Report(OwnersDevice, heroOfSomebody, experience: 60, gold: 600)));

        // A game that has missed a payment reports too little. It gets the right amounts, and can go on.
        var reply = Report(OwnersDevice, hero, experience: 49, gold: long.MinValue);
        Assert.Equal(Success, ResultOf(reply));
        Assert.Equal($"{balance}", $"{reply["table1"]}");

        static long SerialNoOf(JsonNode reply) => GetLONG(reply["table0"]![0], "SerialNo");

        JsonNode Report(string device, long hero, long experience, long gold) =>
            Call(device, kq_save_stageresource_result, "01", ownersAccount, hero, experience, gold, 0);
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

    /// <summary>Returns the values of a request that the owner's device could send for the account.</summary>
    private object[] CreateRequestOfOwnersDevice(KQ_API call)
    {
        return [.. CallTable.ParametersOf(call).Select(ValueOf)];

        // In a row of "DATA", v3 is the account.
        string ValueOf(string parameter) =>
            parameter switch
            {
                "lAccNo" => $"{ownersAccount}",
                "strDeviceID" => OwnersDevice,
                "DATA" => $$"""[{"v3":"{{ownersAccount}}","v4":"1","v5":"1","v6":"0","v7":"0","v8":"0","v9":"9"}]""",
                _ => "1",
            };
    }

    private JsonNode LoadAccount(string device) =>
        Call(device, kq_load_acc, "01", device, ownersAccount)["table0"]![0]!;

    private void UploadPreferences(int slot, int fileVersion) =>
        Call(OwnersDevice, kq_save_acc, "01", OwnersDevice, ownersAccount, 1, slot, fileVersion);

    /// <summary>Asks the service to apply what the owner's device has uploaded.</summary>
    private JsonNode CommitUploadOfOwnersDevice() =>
        Call(OwnersDevice, kq_commit_save, "01", OwnersDevice, ownersAccount);

    private int BeginUpdate(string device, int number) =>
        ResultOf(Call(device, kq_begin_update, "01", device, ownersAccount, number, 0));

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

using Orvane.Game;
using Orvane.Peer;
using static Orvane.Wire.KQ_API;
using static Orvane.Wire.KQ_JSONCtrl;

namespace Orvane.Service.Tests;

public sealed class AccountCallTests : IDisposable
{
    private const string Home = "home";
    private const string Other = "other";

    private readonly TempFolder folder = new();
    private readonly HttpClient http = new(new SocketsHttpHandler { UseProxy = false });
    private readonly LocalService service;
    private readonly long serial;

    public AccountCallTests()
    {
        service = new LocalService(folder.Path, Repository.BuiltContent);
        serial = LogIn(Home, "user");
    }

    public void Dispose()
    {
        using (folder)
        using (service)
        using (http)
            Assert.Empty(service.Errors);
    }

    [Fact]
    public void A_device_that_is_not_signed_in_can_neither_read_nor_change_anything()
    {
        LogIn(Other, "somebody else");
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
            // The device id of the owner among the parameters does not prove that the call comes from the owner's
            // device.
            var values = CallTable
                .ParametersOf(call)
                .Select(name =>
                    name == "lAccNo" ? $"{serial}"
                    : name == "strDeviceID" ? Home
                    : "1"
                );
            var reply = Call(Other, call, [.. values]);
            Assert.Equal((-1, null), (ResultOf(reply), reply["table1"]));
        });
        Assert.Equal(
            -1,
            ResultOf(Call(Other, kq_save_resource, "01", $$"""[{"v3":"{{serial}}","v4":"1","v5":"1"}]"""))
        );
        Assert.Equal(ResultCode.Refused, ResultOf(Call(Other, kq_login, Home, 0, "android")));
        Assert.Equal(ResultCode.Refused, ResultOf(Call(Other, kq_change_accid, "user", 1, "thief", 1)));
    }

    [Fact]
    public void Only_the_device_that_holds_the_account_can_change_or_delete_it()
    {
        LogIn(Other, "user");
        Assert.NotEqual(Home, Get(Call(Other, kq_load_acc, "01", Other, serial)["table0"]![0], "Device ID"));
        Assert.Equal(-2, ResultOf(Call(Other, kq_begin_update, "01", Other, serial, 1, 0)));
        Assert.Equal(ResultCode.Refused, ResultOf(Call(Other, kq_create_char, "01", Other, serial, 0, 1, 0)));
        Assert.Equal(ResultCode.Refused, ResultOf(Call(Other, kq_delete_account, serial)));

        Call(Other, kq_chg_device, "01", Other, serial);
        Assert.Equal(-2, ResultOf(Call(Home, kq_begin_save, "01", Home, serial)));
        Assert.Equal(-3, ResultOf(Call(Home, kq_commit_save, "01", Home, serial)));
        Call(Other, kq_begin_update, "01", Other, serial, 2, 0);
        Assert.Equal(ResultCode.Success, ResultOf(Call(Other, kq_delete_account, serial)));
        Assert.NotEqual(serial, LogIn(Other, "user"));
    }

    [Theory]
    [InlineData("Kestrel", 0)]
    [InlineData("용사1", 0)]
    [InlineData("aLDRIC", -3)]
    [InlineData("A", -4)]
    [InlineData("ThirteenChars", -4)]
    [InlineData("[FF0000]GM", -4)]
    [InlineData("Line%0A", -4)]
    [InlineData("%E3%85%A4%E3%85%A4", -4)]
    public void A_nickname_must_be_short_plain_and_unique(string nickname, int result)
    {
        Call(Home, kq_save_nick, serial, "Aldric");

        Assert.Equal(result, ResultOf(Call(Other, kq_save_nick, LogIn(Other, "second"), nickname)));
    }

    /// <summary>
    /// Some systems copy letters in decomposed Unicode. The last case is the angstrom sign, which looks like a letter.
    /// </summary>
    [Theory]
    [InlineData("용감한", "\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB")]
    [InlineData("Việt", "Vie\u0323\u0302t")]
    [InlineData("Việt", "Vi\u00EA\u0323t")]
    [InlineData("Åse", "\u212Bse")]
    public void A_name_is_unique_and_found_in_every_Unicode_form(string whole, string other)
    {
        long second = LogIn(Other, "second");
        Assert.Equal(ResultCode.Success, ResultOf(Call(Home, kq_save_nick, serial, other)));
        Assert.All([whole, other], name =>
        {
            Assert.Equal(-3, ResultOf(Call(Other, kq_save_nick, second, name)));
            Assert.Equal(serial, GetLONG(Call(Other, kq_friendfind, "01", name)["table0"]![0], "Account No"));
        });
    }

    [Fact]
    public void A_device_account_moves_to_the_signed_in_player_unless_they_already_have_one()
    {
        long guest = GetLONG(Call(Other, kq_login, Other, 0, "android")["table0"]![0], "Serial No");

        Assert.Equal(ResultCode.Success, ResultOf(Call(Other, kq_change_accid, Other, 0, "user", 1)));
        Assert.Equal(serial, LogIn(Other, "user"));
        Assert.Equal(ResultCode.Success, ResultOf(Call(Other, kq_change_accid, Other, 0, "newcomer", 1)));
        Assert.Equal(guest, LogIn(Other, "newcomer"));
    }

    [Theory]
    [InlineData(3, 1, 0)]
    [InlineData(0, 0, 0)]
    [InlineData(0, 5, 0)]
    [InlineData(0, 1, 255)]
    public void Creating_a_hero_needs_a_valid_slot_category_and_element(int slot, int category, int element)
    {
        Assert.Equal(
            -1,
            GetINT(Call(Home, kq_create_char, "01", Home, serial, slot, category, element)["table0"]![0], "Result")
        );
        Assert.Equal(-1, GetINT(Call(Home, kq_character_select, "01", Home, serial, slot)["table0"]![0], "Result"));
    }

    [Fact]
    public void A_save_grants_nothing_and_stores_preferences_only_when_committed()
    {
        (int, int) Kept() =>
            Call(Home, kq_load_acc, "01", Home, serial)["table0"]![0] is var account
                ? (GetINT(account, "File Version"), GetINT(account, "Slot Index"))
                : default;
        string before = Call(Home, kq_load_resource, "01", serial).ToString();
        Call(Home, kq_save_acc, "01", Home, serial, 1, 2, 77);
        Call(
            Home,
            kq_save_resource,
            "01",
            $$"""[{"v3":"{{serial}}","v4":"1","v5":"999"},{"v3":"{{serial}}","v4":"301","v5":"999"}]"""
        );
        Assert.Equal((0, 3), Kept());

        Call(Home, kq_commit_save, "01", Home, serial);
        Assert.Equal((77, 3), Kept());
        Assert.Equal(before, Call(Home, kq_load_resource, "01", serial).ToString());
    }

    [Fact]
    public void Mission_progress_counts_once_committed_and_is_loaded_with_the_account()
    {
        string Progress(int count) =>
            $$"""[{"v3":"{{serial}}","v4":"2001","v5":"2001","v6":"0","v7":"0","v8":"0","v9":"{{count}}"}]""";
        IEnumerable<int> Stored() =>
            Call(Home, kq_load_data, "01", serial).Rows("table11").Select(row => GetINT(row, "Progress"));
        Assert.Equal(ResultCode.Refused, ResultOf(Call(Other, kq_mission_update, "01", Progress(9))));

        foreach (int count in new[] { 3, 5 })
        {
            Call(Home, kq_begin_update, "01", Home, serial, count, 1);
            Call(Home, kq_mission_update, "01", Progress(count));
            Assert.DoesNotContain(count, Stored());
            Assert.Equal(2001, GetINT(Call(Home, kq_commit_update_mission, "01", Home, serial)["table1"]![0], "GUID"));
            Assert.Equal([count], Stored());
        }
    }

    [Fact]
    public void A_field_save_can_only_raise_the_balances_of_the_players_own_hero()
    {
        long Hero(string device, long account) => GetLONG(Create(device, account)["table0"]![0], "SerialNo");
        JsonNode Create(string device, long account) => Call(device, kq_create_char, "01", device, account, 0, 1, 0);
        int Save(string device, long hero, long exp, long gold) =>
            ResultOf(Call(device, kq_save_stageresource_result, "01", serial, hero, exp, gold, 0));
        var (own, foreign) = (Hero(Home, serial), Hero(Other, LogIn(Other, "somebody else")));
        Assert.Equal(0, Save(Home, own, 50, 500));

        (string Device, long Hero, long Exp, long Gold)[] refused =
        [
            (Other, own, 60, 600),
            (Home, foreign, 60, 600),
            (Home, own, 49, 600),
            (Home, own, 60, 499),
            (Home, own, 60, long.MinValue),
        ];
        Assert.All(refused, claim => Assert.Equal(-1, Save(claim.Device, claim.Hero, claim.Exp, claim.Gold)));
        Assert.Equal(0, Save(Home, own, 51, 500));
    }

    private static int ResultOf(JsonNode reply) => KQ_AccountCtrl.GetResultCode(reply);

    private long LogIn(string device, string user) =>
        GetLONG(Call(device, kq_login, user, 1, "android")["table0"]![0], "Serial No");

    private JsonNode Call(string device, KQ_API call, params object[] values)
    {
        using var request = new HttpRequestMessage(HttpMethod.Get, CallTable.Address(service.Address, call, values));
        request.Headers.Add(CallTable.DeviceHeader, device);
        using var response = http.Send(request);
        return JsonNode.Parse(new StreamReader(response.Content.ReadAsStream()).ReadToEnd())!;
    }
}

using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class AccountLoadTests : IDisposable
{
    private readonly AccountClient client = new(loaded: false);

    public static TheoryData<KQ_API, string, KQ_API> Refusals =>
        new()
        {
            { kq_login, Reply("Game DB=7, Serial No=0"), kq_login },
            { kq_save_nick, Reply("Result=-2"), kq_save_nick },
            { kq_save_nick, Reply(""), kq_login },
            { kq_load_acc, Reply(""), kq_load_acc },
            { kq_chg_device, Reply("Result=-1"), kq_load_acc },
            { kq_chg_device, Reply("Result=-2"), kq_chg_device },
            { kq_load_data, Reply("Table Type=10", ""), kq_load_data },
            { kq_load_data, Reply("Table Type=2", "", "Table Type=3"), kq_load_data },
            { kq_guild_load, Lost, kq_guild_load },
            { kq_load_shop, Reply("Result=0"), kq_load_shop },
        };

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData("Game DB=7, PassDays=7, VIP=1", "07", true, true)]
    [InlineData("Game DB=200, PassDays=8, VIP=2", "200", false, false)]
    public void Loading_an_account_sends_its_calls_in_order(string login, string shard, bool newcomer, bool vip)
    {
        client.Plan(kq_login, Reply($"Serial No=5, {login}"));
        Account.a_strAccountID = "a&b";

        client.Run(Account.Load(client.Completion));

        Assert.Equal(
            "kq_login kq_load_nick kq_load_acc kq_load_data kq_guild_load kq_load_shop kq_load_mail kq_load_costume "
                + "kq_beforehand_load_firend kq_load_chat_group",
            string.Join(' ', client.Calls)
        );
        Assert.Equal("kq_login.html?strAccID=a%26b&btAccType=0&strDeviceID=android", client.Requests[0]);
        Assert.Equal($"kq_load_data.html?TOKEN={shard}&lAccNo=5", client.Requests[3]);
        Assert.Equal(newcomer, KQ_AccountCtrl.IsNewbie);
        Assert.Equal(vip, Account.a_bVIP);
        Assert.Equal("Aldric", Account.a_strNickName);
        Assert.Equal(1, client.Completions);
    }

    [Theory]
    [MemberData(nameof(Refusals))]
    public void Retry_continues_the_load_at_the_right_call(KQ_API call, string answer, KQ_API next)
    {
        client.Plan(call, answer);
        if (call == kq_save_nick)
            client.Plan(kq_load_nick, Reply("Result=1"));
        if (call == kq_chg_device)
            client.Plan(kq_load_acc, Reply("Device ID=other"));

        var load = client.Begin(Account.Load(client.Completion));
        if (call == kq_save_nick)
            EnterNickname("text_key_ui_newid_msg", "Aldric");
        if (call == kq_chg_device)
            client.TapButton("text_key_ui_continue");
        client.WaitForBox("text_key_error_connect");
        int sent = client.Requests.Count;
        client.TapButton("text_key_ui_popup_retry");
        client.Finish(load);

        Assert.Equal(($"{next}", 1), (client.Calls.ElementAt(sent), client.Completions));
    }

    [Fact]
    public void A_refused_nickname_must_be_entered_again()
    {
        client.Plan(kq_load_nick, Reply("Result=1", "ID=4, RegionNameKey=north"));
        client.Plan(kq_save_nick, Reply("Result=-4"));
        client.Plan(kq_save_nick, Reply("Result=-3"));

        var load = client.Begin(Account.Load(null));
        EnterNickname("text_key_ui_newid_msg", "a&b c");
        EnterNickname("text_key_ui_filter_nick_msg", "Taken");
        EnterNickname("text_key_ui_retry_nick_msg", "용사");
        client.Finish(load);

        Assert.Equal("kq_save_nick.html?lAccNo=5&strNickName=a%26b%20c", client.Requests[2]);
        Assert.Equal("용사", Account.a_strNickName);
        Assert.Equal(4, KQ_GuildChartDataMgr.a_lstGuildRegionData.Single().a_iID);
    }

    [Theory]
    [InlineData("", "text_key_error_maintenance")]
    [InlineData("Game DB=255", "text_key_bad_user")]
    [InlineData("Game DB=1", "text_key_error_connect")]
    public void A_scene_change_closes_a_login_error_and_ends_the_load(string row, string box)
    {
        client.Plan(kq_login, Reply(row));
        var load = client.Begin(Account.Load(client.Completion));
        client.WaitForBox(box);

        client.ChangeScene();
        client.Finish(load);

        Assert.Equal(["kq_login"], client.Calls);
        Assert.Equal((0, false, false), (client.Completions, Account.a_bDBSync, Account.m_bAPIProcess));
    }

    [Theory]
    [InlineData(kq_guild_load)]
    [InlineData(kq_load_mail)]
    [InlineData(kq_load_costume)]
    [InlineData(kq_beforehand_load_firend)]
    public void The_load_continues_after_the_player_ignores_a_failed_call(KQ_API call)
    {
        client.Plan(call, Lost);
        var load = client.Begin(Account.Load(client.Completion));

        client.TapButton("text_key_ui_ignore");
        client.Finish(load);

        Assert.Equal(("kq_load_chat_group", 1, true), (client.Calls.Last(), client.Completions, Account.IsSyncAPI()));
    }

    [Fact]
    public void Loads_run_one_at_a_time_and_hide_the_wait_popup_while_a_message_box_is_open()
    {
        client.Plan(kq_load_mail, Lost);
        var mail = client.Begin(Account.DoAPI_LOAD_MAIL(client.Completion));
        var chat = client.Begin(Account.DoAPI_LOAD_CHAT_GROUP(client.Completion));
        client.WaitForBox("text_key_error_connect");
        client.Step(5);
        Assert.Null(client.Find("popup_wait"));
        Assert.False(chat.IsDone);

        client.TapButton("text_key_ui_popup_retry");
        client.WaitFor(() => mail.IsDone && chat.IsDone);

        Assert.Equal(["kq_load_mail", "kq_load_mail", "kq_load_mail", "kq_load_chat_group"], client.Calls);
        Assert.Equal(2, client.Completions);
    }

    [Fact]
    public void Loaded_guild_shop_mail_and_chat_data_is_replaced_when_another_account_loads()
    {
        client.Plan(kq_guild_load, Reply("GuildNo=3, My Grade=200", "Name=Wardens, Terri2=4", "SkillID=2, Level=6"));
        client.Plan(
            kq_load_shop,
            Reply(
                "Result=0",
                "ID=8, TabIndex=2, GambleGroupID=3",
                "ID=8, DailyBuyCount=2",
                "TabIndex=2, GambleGroupID=3, CountMAX=9"
            )
        );
        client.Plan(kq_load_mail, Reply("Result=0", "GUID=1; GUID=2, Expire Time=2031-01-01 00:00:00"));
        client.Plan(kq_load_chat_group, Reply("TargetNo=9, Name=Kestrel; TargetNo=9, Name=Again"));

        client.Run(Account.Load(null));

        var guild = Account.a_vGuild!;
        Assert.Equal(
            ("Wardens", 4, 6),
            (guild.a_strGuildName, guild.a_iTargetTerritory[1], guild.a_vSKILLs[0].a_btLevel)
        );
        Assert.Equal(3, KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD)!.a_iGroupID);
        var entry = KQ_ShopMGR.a_inst.a_dicShop[KQ_ShopTabType.upgrade_stone].Single();
        Assert.Equal((2, 9), (entry.a_iDailyBuyCount, entry.a_vShopData.a_iCountMAX));
        Assert.Equal([2, 1], KQ_MailMGR.a_inst.a_vMail.Select(mail => mail.a_lGUID));
        Assert.Equal("Kestrel", KQ_ChattingMGR.a_inst.a_dicWHISPERROOMs[9].a_strFinalNickName);

        client.Plan(kq_login, Reply("Game DB=7, Serial No=6"));
        client.Plan(kq_load_data, Reply());
        client.Plan(kq_guild_load, Reply());
        client.Plan(kq_load_mail, Reply("Result=-1"));
        client.Run(Account.Load(null));

        Assert.Equal(
            (0, 0, false),
            (Account.a_lGold, Account.a_vGuildPersonalInfo.a_iGuildNo, KQ_MailMGR.a_inst.a_bNewMail)
        );
        Assert.Empty(Account.Heroes);
        Assert.Single(client.Calls, "kq_beforehand_load_firend");
    }

    private void EnterNickname(string prompt, string nickname)
    {
        client.WaitForBox(prompt);
        client.Step();
        client.Type(nickname);
        client.TapButton("text_key_ui_ok");
    }
}

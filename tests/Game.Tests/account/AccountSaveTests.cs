using static Orvane.Game.Tests.AccountClient;
using static Orvane.Wire.KQ_API;

namespace Orvane.Game.Tests;

public sealed class AccountSaveTests : IDisposable
{
    private const string Retry = "text_key_ui_popup_retry";
    private const string Continue = "text_key_ui_continue";

    private readonly AccountClient client = new();

    public static TheoryData<KQ_API, string, string, string> Questions =>
        new()
        {
            { kq_begin_save, Reply("Result=-1"), Retry, "kq_begin_save kq_save_acc" },
            { kq_begin_save, Reply("Result=-2"), Continue, "kq_chg_device kq_save_acc" },
            { kq_save_acc, Reply("Result=-2"), Retry, "kq_save_acc kq_save_resource" },
            { kq_save_resource, ListReply(), Retry, "kq_save_resource kq_save_char" },
            { kq_save_resource, ListReply(-3, -1, 0), Retry, "kq_save_resource kq_save_char" },
            { kq_save_char, ListReply(0)[..20], Retry, "kq_save_char kq_commit_save" },
            { kq_commit_save, Reply(""), Retry, "kq_commit_save kq_load_acc" },
            { kq_commit_save, Reply("Result=-3"), Continue, "kq_chg_device kq_commit_save" },
        };

    private KQ_AccountCtrl Account => client.Account;

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_save_uploads_every_nonempty_list_and_then_reloads_the_account()
    {
        KQ_GlobalChartMGR.a_inst.EquipStartPartsItem(Account.GetCharacterDB());
        Account.GetCharacterDB(2);

        client.Run(Account.Save(client.Completion));

        Assert.Equal(
            "kq_begin_save kq_save_acc kq_save_resource kq_save_char kq_save_item kq_save_skill kq_commit_save "
                + "kq_load_acc kq_load_data "
                + "kq_guild_load",
            string.Join(' ', client.Calls)
        );
        Assert.Equal("1 301 302 303 304 305 306 307", Column(2, "v4"));
        Assert.Equal(("0 2", "11 0", "5 5"), (Column(3, "v4"), Column(3, "v5"), Column(3, "v3")));
        Assert.Equal(('1', '0', '2'), (Column(4, "v13")[0], Column(4, "v14")[0], Column(5, "v4")[0]));
        Assert.Contains('1', Column(5, "v7"));
        Assert.Equal((1, true), (client.Completions, Account.IsSyncAPI()));
    }

    [Theory]
    [MemberData(nameof(Questions))]
    public void A_save_continues_where_it_stopped_after_the_player_answers(
        KQ_API call,
        string answer,
        string button,
        string next
    )
    {
        client.Plan(call, answer);
        var save = client.Begin(Account.Save(client.Completion));
        client.WaitForBox(button == Retry ? "text_key_error_connect" : "text_key_change_device");
        int sent = client.Requests.Count;

        client.TapButton(button);
        client.Finish(save);

        Assert.Equal(next, string.Join(' ', client.Calls.Skip(sent).Take(2)));
        Assert.Equal((1, true), (client.Completions, Account.IsSyncAPI()));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void An_abandoned_save_still_completes_but_leaves_the_account_out_of_sync(bool byButton)
    {
        client.Plan(kq_save_char, Lost);
        var save = client.Begin(Account.Save(client.Completion));
        client.WaitForBox("text_key_error_connect");

        if (byButton)
            client.TapButton("text_key_ui_ignore");
        else
            client.ChangeScene();
        client.Finish(save);

        Assert.Equal(("kq_save_char", 1), (client.Calls.Last(), client.Completions));
        Assert.Equal((false, false), (Account.a_bDBSync, Account.m_bAPIProcess));
    }

    [Fact]
    public void Costumes_outlive_the_reload_after_a_save()
    {
        int id = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem).First().a_iID;
        client.Plan(
            kq_load_costume,
            Reply($"Slot Index=1, Item ID={id}, GUID=3; Slot Index=0, Item ID={id}, GUID=4, Upgrade=1, Gear SET1=1")
        );
        client.Run(Account.Load(null));

        client.Run(Account.Save(null));

        var character = Account.GetCharacterDB()!;
        var costume = Assert.Single(character.a_vCOSTUMEITEMs);
        Assert.Equal((4, false), (costume.a_lGUID, character.IsCostumeEquipped(costume)));
        Assert.True(character.IsCostumeEquipped(costume, KQ_GearSetType.set_1));
    }

    private string Column(int request, string key)
    {
        var rows = JsonNode.Parse(Uri.UnescapeDataString(client.Requests[request].Split("DATA=")[1]))!;
        return string.Join(' ', rows.Select(row => KQ_JSONCtrl.GetString(row, key)));
    }
}

namespace Orvane.Game.Tests;

public sealed class ChatAnnouncementTests : IDisposable
{
    private readonly AccountClient client = new();

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Level, 5004, 5003)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Level, 5002, null)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Level, 6009, 5003)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, 7, 6)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, 4, null)]
    [InlineData(SHOW_TYPE.Char, SHOW_KIND.Level, 10, 10)]
    [InlineData(SHOW_TYPE.Char, SHOW_KIND.Level, 11, null)]
    public void Item_announcements_use_the_highest_row_reached_and_others_need_an_exact_match(
        SHOW_TYPE type,
        SHOW_KIND kind,
        int value,
        int? found
    )
    {
        KQ_ShowoffData.ClearShowOffData();
        foreach (string row in new[] { "3 0 4009", "3 0 5003", "3 1 6", "3 1 5", "2 0 10" })
            KQ_ShowoffData.Add(TestTables.Make<KQ_ShowoffData>($"btType={row[0]} btKind={row[2]} iValue={row[4..]}"));
        Assert.Equal(found, KQ_ShowoffData.Find(type, kind, value)?.a_iValue);
    }

    [Theory]
    [InlineData("text_key_showoff_level_10", "Ada the Saber has reached level 10!")]
    [InlineData("text_key_showoff_item_level", null)]
    [InlineData("Free gold {0}", null)]
    public void An_announcement_appears_only_if_its_text_key_exists_and_fits_its_values(string key, string? line)
    {
        Localization.Language = "English";
        KQ_ResMGR.a_inst.a_vNetworkCtrl.OnCS_SHOWOFF(
            null,
            new CS_SHOWOFF
            {
                strName = "Ada",
                eShowType = SHOW_TYPE.Char,
                strShowKey = key,
                iValue1 = 2,
            }
        );
        Assert.Equal(line, KQ_ChattingMGR.a_inst.a_vChatLog.SingleOrDefault()?.a_strMSG);
    }

    [Fact]
    public void Guild_events_appear_in_chat_and_a_call_for_help_highlights_the_plunder_button()
    {
        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, 0, "[Vow]");
        KQ_ChatCtrl.GuildNotice(SHOW_TYPE.Guild, SHOW_KIND.Guild_Core, 2, "");
        var line = Assert.Single(KQ_ChattingMGR.a_inst.a_vChatLog);
        Assert.Equal(
            (GROUP_TYPE.CHAT_GUILD, "[Vow]'s core has been destroyed."),
            (line.a_eType, ColourTags.Strip(line.a_strMSG))
        );

        var screen = KQ_UIBase.a_vCurrentUI!;
        var preview = screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", null)!;
        screen.OnCC_CHAT(new CC_CHAT { m_eShowType = SHOW_TYPE.Guild, m_eShowKind = SHOW_KIND.Guild_Help });
        client.Step();
        Assert.True(preview.m_vPlunderOBJOutline!.Active);
    }

    [Fact]
    public void Only_the_latest_battle_schedule_notice_is_previewed_and_old_notices_do_not_return()
    {
        var screen = KQ_UIBase.a_vCurrentUI!;
        var preview = screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", null)!;
        foreach (var status in new[] { KQ_FreeFightStatusType.ready, KQ_FreeFightStatusType.start })
            screen.ResetFreeFightState(new CS_MELEESTATUS_ACK { btStatus = (byte)status, iSecond = 180 });

        // The player unlocks the arena below, but not the trials in which this boss is.
        screen.OnCS_BOSSSPAWN_ACK(
            new CS_BOSSSPAWN_ACK
            {
                btAction = 1,
                iMapID = StageIds.Trial,
                iChannel = 1,
            }
        );
        var log = KQ_ChattingMGR.a_inst.a_vChatLog;
        Assert.False(preview.m_vLines!.Active, "Nobody hears of a battle that is closed to him");

        Assert.True(client.Account.LoadSTAGEs(AccountClient.Table("Slot Index=0, Stage ID=10400, Good=1")));
        log.ForEach(preview.Receive_CHAT);
        Assert.Equal([ColourTags.Strip(log[1].a_strMSG), "", ""], preview.m_vChatMsg.Select(line => line.PlainText));

        // Battle announcements are no longer shown after two minutes, but other notices still are.
        var later = screen.AddItem<KQ_ChatPreViewCtrl>("Prefabs/UI/Common/ui_chat_preview", null)!;
        later.m_fLinesStay = 8;
        KQ_ChatCtrl.SystemNotice("Come to the raid");
        log.ForEach(line => line.a_vWriteTime -= TimeSpan.FromMinutes(2));
        log.ForEach(later.Receive_CHAT);
        Assert.Equal(["Come to the raid", "", ""], later.m_vChatMsg.Select(line => line.PlainText));
    }
}

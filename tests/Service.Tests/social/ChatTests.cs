using Orvane.Game;
using Orvane.Peer;
using Orvane.Wire;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Service.Tests;

public class ChatTests : RunningService
{
    [Fact]
    public void Chat_lines_are_cleaned_and_shortened_and_repeated_lines_are_limited()
    {
        var (ada, bo) = (Channel(LogIn("Ada")), Channel(LogIn("Bo")));
        ada.Broadcast(
            new CC_CHAT
            {
                m_eTYPE = COUNT,
                m_eShowType = SHOW_TYPE.Announce,
                m_strMSG = "a\nb" + new string('c', 99),
            }
        );
        var heard = bo.NextBroadcast<CC_CHAT>();
        Assert.Equal(
            (CHAT_CHANNEL, SHOW_TYPE.None, "ab" + new string('c', 78)),
            (heard.m_eTYPE, heard.m_eShowType, heard.m_strMSG)
        );

        for (int line = 0; line < 5; line++)
            ada.Broadcast(new CC_CHAT { m_strMSG = "again" });
        Assert.Equal(CS_PROTOCOL.CS_CHAT_ACK, ada.Drain()[^1]);
        Assert.Equal(4, bo.Drain().Count);
        Service.Advance(TimeSpan.FromSeconds(5));
        ada.Broadcast(new CC_CHAT { m_strMSG = "later" });
        Assert.Equal("later", bo.NextBroadcast<CC_CHAT>().m_strMSG);
    }

    [Fact]
    public void One_payment_buys_one_message_to_all_channels_of_the_world()
    {
        var player = LogInWithHero("Ada", level: 30);
        var (ada, bo, far) = (Channel(player), Channel(LogIn("Bo"), 7), Channel(LogIn("Flo", world: 2)));
        Assert.Equal(
            [-1, 0],
            new[] { 1, 50 }.Select(price =>
                BarePlayer.ResultOf(player.Call(KQ_API.kq_use_odin, 1, "Ada", player.Account, price))
            )
        );

        new CS_CHAT_REQ { eShowType = SHOW_TYPE.Announce, strChat = "paid" }.Send(ada);
        new CS_CHAT_REQ { strChat = "unpaid" }.Send(ada);
        Assert.Single(ada.Drain());
        var heard = bo.Next<CS_CHAT_ACK>();
        Assert.Equal(("Ada", "paid", SHOW_TYPE.None), (heard.strName, heard.strChat, heard.eShowType));
        Assert.Empty(bo.Drain().Concat(far.Drain()));
    }

    [Fact]
    public void A_guild_message_is_free_and_reaches_only_guild_members()
    {
        var (ada, bo, cy) = (LogIn("Ada"), LogIn("Bo"), Channel(LogIn("Cy")));
        foreach (var member in new[] { ada, bo })
            InService(() => RoomPass.SetGuild(Service.Db, member.Account, 7));
        var mates = Array.ConvertAll([ada, bo], member =>
            member.Enter(login => (login.eType, login.nGroupID) = (CHAT_GUILD, 7))
        );
        var line = Channel(ada);

        new CS_CHAT_REQ { btGuild = 1, strChat = "to arms" }.Send(line);
        Assert.Equal("to arms", mates[1].Next<CS_CHAT_ACK>().strChat);

        // Some clients do not identify a team by its number.
        new CS_SHOWOFF
        {
            eShowType = SHOW_TYPE.Guild,
            btShowKind = (byte)SHOW_KIND.Guild_Help,
            strShowKey = "text_key_showoff_guild_help",
            iValue1 = 3,
            strValue1 = "Team 3",
        }.Send(line);
        var help = mates[1].Next<CS_SHOWOFF>();
        Assert.Equal((3, "Team 3"), (help.iValue1, help.strValue1));
        Assert.Empty(cy.Drain());
    }

    [Theory]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, "grade_6", "text_key_item", true, true)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, "grade_5", "text_key_item", true, false)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, "grade_6", "cheap gold here", false, false)]
    [InlineData(SHOW_TYPE.Item, SHOW_KIND.Grade, "level_50", "", false, false)]
    [InlineData(SHOW_TYPE.Friend, SHOW_KIND.FriendNotify, "friend_request", "", false, false)]
    public void The_announcement_table_decides_which_players_see_an_announcement(
        SHOW_TYPE type,
        SHOW_KIND kind,
        string key,
        string thing,
        bool near,
        bool far
    )
    {
        var (ada, bo, cy) = (Channel(LogIn("Ada")), Channel(LogIn("Bo")), Channel(LogIn("Cy"), 2));
        new CS_SHOWOFF
        {
            strName = "Bo",
            eType = COUNT,
            eShowType = type,
            btShowKind = (byte)kind,
            strShowKey = $"text_key_showoff_{key}",
            strValue1 = thing,
        }.Send(ada);

        Assert.Equal((near, far), (ada.Drain().Count == 1, cy.Drain().Count == 1));
        if (near)
            Assert.Equal("Ada", bo.Next<CS_SHOWOFF>().strName);
    }

    [Fact]
    public void Two_players_keep_two_hundred_whispers_which_only_the_deleting_player_loses()
    {
        var (ada, bo, cy) = (LogIn("Ada"), LogIn("Bo"), LogIn("Cy"));
        var (adas, bos) = (Channel(ada), Channel(bo));
        new CS_WHISPERVIEW_REQ { lTargetID = ada.Account }.Send(bos);
        bos.Drain();
        foreach (long target in Enumerable.Repeat(bo.Account, 205).Append(ada.Account).Append(999))
            Whisper(target);
        Assert.Equal((200, 200, 0), (Read(ada, bo), Read(bo, ada), Read(cy, ada)));
        Assert.Equal(
            0,
            KQ_JSONCtrl.GetINT(bo.Call(KQ_API.kq_load_chat_group, 1, bo.Account).Rows("table0").Single(), "New")
        );

        new CS_WHISPERDEL_REQ { lTarget = ada.Account }.Send(bos);
        bos.Drain();
        Whisper(bo.Account);
        Assert.Equal((200, 1), (Read(ada, bo), Read(bo, ada)));

        void Whisper(long target)
        {
            Service.Advance(TimeSpan.FromSeconds(2));
            new CS_WHISPER_REQ { lTarget = target, strText = "psst" }.Send(adas);
            adas.Drain();
        }

        static int Read(BarePlayer reader, BarePlayer partner, long below = 0) =>
            reader.Call(KQ_API.kq_load_chat_message, 1, reader.Account, partner.Account, below).Rows("table0")
                is [.., var oldest] page
                ? page.Count + Read(reader, partner, KQ_JSONCtrl.GetLONG(oldest, "SerialNo"))
                : 0;
    }

    [Fact]
    public void Many_new_mails_cause_only_one_notice_which_waits_for_a_session()
    {
        var ada = LogIn("Ada");
        InService(() =>
        {
            for (int mail = 0; mail < 300; mail++)
            {
                new Ledger(Service, ada.Account, "test").SendMailAndNotify(
                    new Mail("text_key_mail_gift", KQ_ResourceType.gold, 1)
                );
            }
            return true;
        });

        Assert.Equal([CS_PROTOCOL.CS_FRIEND_ACK], Channel(ada).Drain());
    }

    private static BareSession Channel(BarePlayer player, int channel = 1) =>
        player.Enter(login => (login.eType, login.nGroupID) = (CHAT_CHANNEL, channel));
}

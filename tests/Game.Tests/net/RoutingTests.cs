using static Orvane.Game.KQ_StageType;

namespace Orvane.Game.Tests;

/// <summary>Which screen, panel or window hears of a message.</summary>
public sealed class RoutingTests : IDisposable
{
    private readonly GameClient client = new();
    private readonly KQ_NetworkCtrl network = KQ_ResMGR.a_inst.a_vNetworkCtrl;

    private static List<string> Heard => Client.State<List<string>>();

    private KQ_Session Room => network.GetHost(GROUP_TYPE.GAME_ROOM)!;

    public void Dispose() => client.Dispose();

    [Theory]
    [InlineData(true, 7, 3, "invited 3")]
    [InlineData(true, 7, 2, "scene 2")]
    [InlineData(true, 0, 0, "scene 0")]
    [InlineData(true, 0, 5, "")]
    [InlineData(false, 7, 3, "")]
    public void A_started_town_follows_its_room(bool started, long inviter, int map, string expected)
    {
        Add<Town>().Started = started;

        Assert.Equal(expected, Deliver(new CS_CHANGEGROUP_ACK { lTargetID = inviter, nMapID = map }));
    }

    [Theory]
    [InlineData(freefight, true, "channel 9, bot 4")]
    [InlineData(melee, true, "channel 9")]
    [InlineData(subjugate, true, "channel 9, list of subjugate")]
    [InlineData(battlefield, true, "channel 9, list of battlefield")]
    [InlineData(battlefield, false, "list of battlefield")]
    [InlineData(mission, true, "")]
    public void A_stage_hears_what_concerns_its_kind(KQ_StageType kind, bool started, string expected)
    {
        Add<Stage>().Begin(kind, started);

        Assert.Equal(
            expected, Deliver(new CS_CHANGEGROUP_ACK { nMapID = 9 }, new CS_BOTADD_ACK { lUnitID = 4 }, new CS_INVITELIST_ACK()));
    }

    [Theory]
    [InlineData(true, 5, "vote, reset, exit True")]
    [InlineData(true, 6, "vote, reset")]
    [InlineData(false, 5, "vote, reset, failed 5")]
    public void A_kick_vote_sends_away_only_the_player_it_agreed_on(bool agreed, long target, string expected)
    {
        KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_lSerialNO = 5;
        var stage = Add<Stage>();
        stage.Begin(battlefield, started: true);

        Assert.Equal(expected, Deliver(new CS_KICKVOTESTART_ACK(), new CS_KICKVOTE_ACK { bAgree = agreed, lTarget = target }));
        Assert.Equal(expected.Contains("exit"), KQ_ResMGR.a_inst.a_bKickState);
        Assert.False(stage.a_vGamePanel!.a_vKickVoteCtrl!.Owner.Active);
    }

    [Theory]
    [InlineData(true, 0)]
    [InlineData(true, 1)]
    [InlineData(false, 0)]
    [InlineData(false, 1)]
    public void A_match_or_a_duel_moves_the_game_room_only_if_it_came_about(bool arena, byte result)
    {
        Add<Town>();
        Room.InitConnect();
        CS_MESSAGE answer = arena
            ? new CS_PVP_ACK { btResult = result, nGroup = 8, nMapID = 9 }
            : new CS_RTDUEL_ANSWER_ACK { btResult = result, nGroup = 8, nMapID = 9 };

        Assert.Equal($"{(arena ? "match" : "duel")} {result}", Deliver(answer));
        Assert.Equal(
            result == 0 ? (8, 9, SOCK_ERROR.SELF) : (0, 0, SOCK_ERROR.NONE), (Room.a_iGroupID, Room.a_iMapID, Room.GetSockError()));
    }

    [Fact]
    public void A_new_chat_channel_is_named_emptied_and_announced_in_this_order()
    {
        Add<Town>().a_vChattingCTRL = Add<Chat>();

        Assert.Equal("label 7, emptied, notice 7", Deliver(new CS_CHANGEGROUP_ACK { eType = GROUP_TYPE.CHAT_CHANNEL, nGroup = 7 }));
    }

    private static T Add<T>()
        where T : Component, new() => new SceneObject(typeof(T).Name).Add<T>();

    private string Deliver(params CS_MESSAGE[] messages)
    {
        foreach (var message in messages)
        {
            var packet = new CPacket(new CSession { Host = Room });
            packet.Copy(message.ToPacket());
            network.DoSESSION_MSG(packet);
        }

        return string.Join(", ", Heard);
    }

    private sealed class Town : KQ_SquareUI
    {
        public bool Started { set => a_bLobbyfirstStarted = value; }

        public override void StartInvitedScene(int iMapID) => Heard.Add($"invited {iMapID}");

        public override void OnCompleteScene(int iID) => Heard.Add($"scene {iID}");

        public override void ArenaMatchingResult(CS_PVP_ACK vMSG) => Heard.Add($"match {vMSG.btResult}");

        public override void CompleteRTDuel_ANSWER_MSG(byte btResult) => Heard.Add($"duel {btResult}");
    }

    private sealed class Stage : KQ_PlayUI
    {
        private KQ_StageType type;

        public override KQ_StageType a_eStageType => type;

        public void Begin(KQ_StageType kind, bool started) => (type, a_bGameStarted, a_vGamePanel) = (kind, started, Add<GamePanel>());

        public override void MeleeBotAdd(long lUnitID, byte btTeam) => Heard.Add($"bot {lUnitID}");

        public override void ShowExitResultWindow(bool bKick) => Heard.Add($"exit {bKick}");
    }

    private sealed class GamePanel : KQ_GamePanelCtrl
    {
        public override void DoChangeChannel(int iMapID) => Heard.Add($"channel {iMapID}");

        public override void StartKickVote(CS_KICKVOTESTART_ACK vMSG) => Heard.Add("vote");

        public override void KickFailMessage(long lTarget) => Heard.Add($"failed {lTarget}");

        protected override void OnCreate()
        {
            base.OnCreate();
            a_vKickVoteCtrl = Add<Vote>();
            a_vBattlefieldPlayerListCtrl = new SceneObject($"{battlefield}").Add<Players>();
            a_vSubjugatePlayerListCtrl = new SceneObject($"{subjugate}").Add<Players>();
        }
    }

    private sealed class Vote : KQ_KickVoteCtrl
    {
        public override void ResetUI() => Heard.Add("reset");
    }

    private sealed class Players : FieldPlayerList
    {
        public override KQ_InvitePlayerListCtrl a_vInvitePlayerListCtrl => Owner.GetOrAdd<Guests>();
    }

    private sealed class Guests : KQ_InvitePlayerListCtrl
    {
        public override void OnCS_INVITELIST_ACK(CS_INVITELIST_ACK vMSG) => Heard.Add($"list of {Owner.Name}");
    }

    private sealed class Chat : KQ_ChatCtrl
    {
        public override bool ChildPopupClose() => false;

        public override void ResetChannelLabel(int iChannel) => Heard.Add($"label {iChannel}");

        public override void ChangeChannelDeleteItem() => Heard.Add("emptied");

        public override void ChangeChannelNotice(int iChannel) => Heard.Add($"notice {iChannel}");
    }
}

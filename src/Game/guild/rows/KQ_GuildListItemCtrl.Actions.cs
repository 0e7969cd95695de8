using static Orvane.Game.GuildDialogs;

namespace Orvane.Game;

// The row's buttons.
public partial class KQ_GuildListItemCtrl
{
    private const int NowAMember = 1;

    /// <summary>Says so if it is not.</summary>
    public static bool IsRequireStageClear()
    {
        if (HasCleared(KQ_GuildBasicType.TryJoinRequireStage))
            return true;

        Tell("text_key_ui_guild_join_require", StageNameOf(KQ_GuildBasicType.TryJoinRequireStage));
        return false;
    }

    public void OnJoinNow() => OnSignupRequest();

    /// <summary>The service decides whether asking is joining: the guild may have changed its ways since it was listed.</summary>
    public void OnSignupRequest()
    {
        if (a_vGuildData is not { } vGuild || !IsRequireStageClear())
            return;

        var iLeast = KQ_GuildChartDataMgr.LevelAt(vGuild.a_btGuildRecruitLevel);
        if (Account.GetCharacterDB()?.a_iLevel >= iLeast)
            Send(GuildInviteAction.Ask, nameof(OnSignupRequestResponse));
        else
            Tell("text_key_ui_guild_join_condition_001", vGuild.a_strGuildName, iLeast);
    }

    public void OnInviteApply()
    {
        if (IsRequireStageClear())
            Send(GuildInviteAction.Accept, nameof(OnSignupRequestResponse));
    }

    public void OnRequestCancel() => Send(GuildInviteAction.Refuse, nameof(OnRequestCancelRepsonse));

    public void OnInviteRefuse() => OnRequestCancel();

    public void OnSignupRequestResponse(int iStatus)
    {
        if (iStatus != NowAMember)
        {
            Toast("text_key_guild_requested", a_vGuildData?.a_strGuildName ?? "");
            Discard(this);
            return;
        }

        // He has no guild session yet.
        Sounds.Play("ui_reward");
        KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_CHANNEL)
            ?.SendCS_GUILD_REQ((byte)KQ_GuildCSAction.join, Account.a_lSerialNO, m_iGuildNo, Account.a_strNickName);
    }

    public void OnRequestCancelRepsonse(int iStatus) => Discard(this);

    public void OnGuildInformation()
    {
        var strName = a_vGuildRankingData?.a_strGuildName ?? a_vGuildTerriRankingData?.a_strGuildName
            ?? a_vGuildPlunderDailyRankData?.m_strGuildName;
        if (m_eItemType == KQ_GuildListItemType.PlunderBronze)
            GuildTeamInfoPopup();
        else if (a_vGuildData != null)
            OnGuildDetailInfoResponse(a_vGuildData);
        else if (strName != null)
            Request(Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse))));
    }

    public void OnGuildDetailInfoResponse(KQ_GuildListDATA vGuild) => KQ_UIBase.a_vCurrentUI.OrNone()?.CreateGuildInfoPopup(vGuild);

    public void GuildTeamInfoPopup()
    {
        if (KQ_UIBase.a_vCurrentUI.OrNone() is not { } vScreen || a_vGuildPlunderDailyRankDATAs is not { } vTeam)
            return;

        vScreen.DestroyUI(vScreen.a_vGuildTeamInfoPopupCtrl?.Owner);
        vScreen.a_vGuildTeamInfoPopupCtrl = vScreen.AddPopup<KQ_GuildTeamInfoPopupCtrl>(KQ_Constant.m_strGuildTeamInfoPopupUI);
        vScreen.a_vGuildTeamInfoPopupCtrl?.Activate(vTeam, ShownTeam);
    }

    private void Send(GuildInviteAction eAction, string strCompletion) =>
        Request(Account.DoAPI_GUILD_SAVE_INVITE(eAction, m_iGuildNo, CreateEventDelegate(this, strCompletion, 0)));
}

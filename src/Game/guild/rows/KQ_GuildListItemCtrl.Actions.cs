using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// The row's buttons.
public partial class KQ_GuildListItemCtrl
{
    /// <summary>Says so if it is not.</summary>
    public static bool IsRequireStageClear()
    {
        if (HasCleared(KQ_GuildBasicType.TryJoinRequireStage))
            return true;

        ShowMessage("text_key_ui_guild_join_require", StageNameOf(KQ_GuildBasicType.TryJoinRequireStage));
        return false;
    }

    public void OnJoinNow() => Ask(nameof(OnJoinNowResponse));

    public void OnSignupRequest() => Ask(nameof(OnSignupRequestResponse));

    /// <summary>An invitation needs no level.</summary>
    public void OnInviteApply()
    {
        if (IsRequireStageClear())
            Send(GuildInviteAction.Accept, nameof(OnInviteApplyResponse));
    }

    public void OnRequestCancel() => Send(GuildInviteAction.Refuse, nameof(OnRequestCancelRepsonse));

    public void OnInviteRefuse() => Send(GuildInviteAction.Refuse, nameof(OnInviteRefuseResponse));

    /// <summary>
    /// The service decides whether asking is joining: the guild may have changed its ways since it was listed.
    /// </summary>
    public void OnJoinNowResponse(int iStatus) => OnSignupRequestResponse(iStatus);

    public void OnSignupRequestResponse(int iStatus)
    {
        if (iStatus == NowAMember)
        {
            AnnounceEntry(m_iGuildNo);
        }
        else
        {
            Toast("text_key_guild_requested", a_vGuildData?.a_strGuildName ?? "");
            Leave();
        }
    }

    public void OnInviteApplyResponse(int iStatus)
    {
        if (iStatus == NowAMember)
            AnnounceEntry(m_iGuildNo);
    }

    public void OnRequestCancelRepsonse(int iStatus) => Leave();

    public void OnInviteRefuseResponse(int iStatus) => Leave();

    public void OnGuildInformation()
    {
        var strName = a_vGuildRankingData?.a_strGuildName
            ?? a_vGuildTerriRankingData?.a_strGuildName
            ?? a_vGuildPlunderDailyRankData?.a_strGuildName;
        if (m_eItemType == KQ_GuildListItemType.PlunderBronze)
            GuildTeamInfoPopup();
        else if (a_vGuildData != null)
            OnGuildDetailInfoResponse(a_vGuildData);
        else if (strName != null)
            Request(Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse))));
    }

    public void OnGuildDetailInfoResponse(KQ_GuildListDATA vGuild) => CurrentScreen?.CreateGuildInfoPopup(vGuild);

    public void GuildTeamInfoPopup() => KQ_GuildTeamInfoPopupCtrl.Open(a_vGuildPlunderDailyRankDATAs, ShownTeam);

    private void Ask(string strCompletion)
    {
        if (a_vGuildData is not { } vGuild || !IsRequireStageClear())
            return;

        var iLeast = KQ_GuildChartDataMgr.LevelAt(vGuild.a_btGuildRecruitLevel);
        if (Account.GetCharacterDB()?.a_iLevel >= iLeast)
            Send(GuildInviteAction.Ask, strCompletion);
        else
            ShowMessage("text_key_ui_guild_join_condition_001", vGuild.a_strGuildName, iLeast);
    }

    private void Leave()
    {
        Discard(this);
        (KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildSearchInnerFrame)?.OnRowGone();
    }

    private void Send(GuildInviteAction eAction, string strCompletion) =>
        Request(Account.DoAPI_GUILD_SAVE_INVITE(eAction, m_iGuildNo, CreateEventDelegate(this, strCompletion, 0)));
}

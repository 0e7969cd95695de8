using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

// Buttons of the row: join a guild, ask to join, withdraw the request, answer an invitation, and show details.
public partial class KQ_GuildListItemCtrl
{
    /// <summary>
    /// Returns whether the account has cleared the stage that players need before they can join a guild. If not, a
    /// message tells the player which stage it is.
    /// </summary>
    public static bool IsRequireStageClear()
    {
        if (HasCleared(KQ_GuildBasicType.TryJoinRequireStage))
            return true;

        ShowMessage("text_key_ui_guild_join_require", StageNameOf(KQ_GuildBasicType.TryJoinRequireStage));
        return false;
    }

    public void OnJoinNow() => AskToJoin(nameof(OnJoinNowResponse));

    public void OnSignupRequest() => AskToJoin(nameof(OnSignupRequestResponse));

    /// <summary>
    /// Accepts the guild's invitation. Invited players may be below the level that the guild requires.
    /// </summary>
    public void OnInviteApply()
    {
        if (IsRequireStageClear())
            SendInviteAction(GuildInviteAction.Accept, nameof(OnInviteApplyResponse));
    }

    public void OnRequestCancel() => SendInviteAction(GuildInviteAction.Refuse, nameof(OnRequestCancelRepsonse));

    public void OnInviteRefuse() => SendInviteAction(GuildInviteAction.Refuse, nameof(OnInviteRefuseResponse));

    /// <summary>
    /// Handles the reply like that to a join request, because the guild may have changed since it was listed. The
    /// service decides whether the player has joined or only asked.
    /// </summary>
    public void OnJoinNowResponse(int iStatus) => OnSignupRequestResponse(iStatus);

    /// <summary>
    /// Tells the guild that the player has joined or, if a member still has to accept them, tells the player that the
    /// request has been sent.
    /// </summary>
    public void OnSignupRequestResponse(int iStatus)
    {
        if (iStatus == JoinedStatus)
        {
            AnnounceEntry(m_iGuildNo);
            return;
        }

        ShowToast("text_key_guild_requested", a_vGuildData?.a_strGuildName ?? "");
        RemoveRow();
    }

    public void OnInviteApplyResponse(int iStatus)
    {
        if (iStatus == JoinedStatus)
            AnnounceEntry(m_iGuildNo);
    }

    public void OnRequestCancelRepsonse(int iStatus) => RemoveRow();

    public void OnInviteRefuseResponse(int iStatus) => RemoveRow();

    /// <summary>
    /// Opens a popup about the guild, or about all guilds of a bronze team. Rankings contain only some of the guild's
    /// details, so the guild is loaded by its name first.
    /// </summary>
    public void OnGuildInformation()
    {
        if (m_eItemType == KQ_GuildListItemType.PlunderBronze)
        {
            GuildTeamInfoPopup();
            return;
        }

        if (a_vGuildData != null)
        {
            OnGuildDetailInfoResponse(a_vGuildData);
            return;
        }

        var strName = a_vGuildRankingData?.a_strGuildName
            ?? a_vGuildTerriRankingData?.a_strGuildName
            ?? a_vGuildPlunderDailyRankData?.a_strGuildName;
        if (strName != null)
        {
            StartRequest(
                Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse)))
            );
        }
    }

    public void OnGuildDetailInfoResponse(KQ_GuildListDATA vGuild) => CurrentScreen?.CreateGuildInfoPopup(vGuild);

    public void GuildTeamInfoPopup() => KQ_GuildTeamInfoPopupCtrl.Open(a_vGuildPlunderDailyRankDATAs, ShownTeam);

    /// <summary>
    /// Joins the guild or asks to join it, if the hero has cleared the required stage and has the required level.
    /// </summary>
    /// <param name="strOnSuccess">Method of this row that handles the reply.</param>
    private void AskToJoin(string strOnSuccess)
    {
        if (a_vGuildData is not { } vGuild || !IsRequireStageClear())
            return;

        var iRequiredLevel = KQ_GuildChartDataMgr.RequiredLevelAt(vGuild.a_btGuildRecruitLevel);
        if (Account.GetCharacterDB()?.a_iLevel >= iRequiredLevel)
            SendInviteAction(GuildInviteAction.Ask, strOnSuccess);
        else
            ShowMessage("text_key_ui_guild_join_condition_001", vGuild.a_strGuildName, iRequiredLevel);
    }

    /// <summary>Removes the row, and scrolls its list to the start.</summary>
    private void RemoveRow()
    {
        Owner.FindAbove<ScrollView>().OrNull()?.ResetToStart();
        DestroyObjectOf(this);
    }

    /// <param name="strOnSuccess">Method of this row that gets the status in the service's reply.</param>
    private void SendInviteAction(GuildInviteAction eAction, string strOnSuccess) =>
        StartRequest(Account.DoAPI_GUILD_SAVE_INVITE(eAction, m_iGuildNo, CreateEventDelegate(this, strOnSuccess, 0)));
}

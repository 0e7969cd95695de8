using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Tab for players without a guild. It recommends guilds, shows invitations, and finds a guild by its name.
/// </summary>
public class KQ_GuildSearchInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vJoinConditionLabel = null!;

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD != null)
            return;

        Redraw();
        OnListRefresh();
        Account.NoteGuildRequests(iCount: 0);
    }

    /// <summary>
    /// Adds nothing, because only a change of the language changes the text that <see cref="Redraw"/> shows.
    /// </summary>
    public void AddShownValues(ref StateHash hash) { }

    /// <summary>Shows which stage players must clear before they can join a guild.</summary>
    public void Redraw()
    {
        var strStage = StageNameOf(KQ_GuildBasicType.TryJoinRequireStage);
        m_vJoinConditionLabel.Owner.SetActive(strStage != "");
        ResetFormatKEY(m_vJoinConditionLabel, "text_key_ui_join_guild_price_notice", strStage);
    }

    /// <summary>Looks for the guild with the written name. Without a name, it loads recommended guilds.</summary>
    public void OnGuildSearch(TextField? vInput)
    {
        var strName = vInput.OrNull()?.Text.Trim() ?? "";
        if (strName == "")
            OnListRefresh();
        else
            StartRequest(Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnSearchResponse))));
    }

    public void OnListRefresh() =>
        StartRequest(Account.DoAPI_GUILD_RECOMMEND(CreateEventDelegate(this, nameof(OnRecommendResponse))));

    public void OnSignupRequest() => m_vParentView.OrNull()?.a_vGuildSignupRequestCTRL.OrNull()?.Open(m_vParentView);

    public void OnSearchResponse(KQ_GuildListDATA vGuild) => OnRecommendResponse([vGuild]);

    public void OnRecommendResponse(KQ_GuildListDATA[] vGuilds) =>
        m_vList.Show(KQ_Constant.m_strGuildListItem, vGuilds, (KQ_GuildListItemCtrl vRow, KQ_GuildListDATA vGuild) =>
        {
            vRow.a_vGuildData = vGuild;
            vRow.ResetITEM(vGuild.m_eGuildListItemType, vGuild.a_iGuildNo, m_vParentView, vSelectDelegate: null);
        });
}

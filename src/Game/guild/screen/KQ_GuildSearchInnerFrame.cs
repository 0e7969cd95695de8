using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The recommended guilds, and the search by name.</summary>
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
        Account.NoteGuildRequests(0);
    }

    /// <summary>The condition is the game's own; of itself it changes only its language.</summary>
    public void AddShownValues(ref StateHash hash) { }

    public void Redraw()
    {
        var strStage = StageNameOf(KQ_GuildBasicType.TryJoinRequireStage);
        m_vJoinConditionLabel.Owner.SetActive(strStage != "" && !HasCleared(KQ_GuildBasicType.TryJoinRequireStage));
        ResetFormatKEY(m_vJoinConditionLabel, "text_key_ui_join_guild_price_notice", strStage);
    }

    public void OnGuildSearch(TextField? vInput)
    {
        if (vInput.OrNull()?.Text.Trim() is { Length: > 0 } strName)
            Request(Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnSearchResponse))));
        else
            OnListRefresh();
    }

    public void OnListRefresh() =>
        Request(Account.DoAPI_GUILD_RECOMMEND(CreateEventDelegate(this, nameof(OnRecommendResponse))));

    /// <summary>The last one of a search leaves all the others to be listed.</summary>
    public void OnRowGone()
    {
        if (m_vList.Count == 0)
            OnListRefresh();
    }

    /// <summary>No reply comes when there is no guild left.</summary>
    public void Reload()
    {
        m_vList.Clear();
        OnListRefresh();
    }

    public void OnSignupRequest() => m_vParentView.OrNull()?.a_vGuildSignupRequestCTRL.OrNull()?.Open(m_vParentView);

    public void OnSearchResponse(KQ_GuildListDATA vGuild) => OnRecommendResponse([vGuild]);

    public void OnRecommendResponse(KQ_GuildListDATA[] vGuilds) =>
        m_vList.Show(KQ_Constant.m_strGuildListItem, vGuilds, (KQ_GuildListItemCtrl vRow, KQ_GuildListDATA vGuild) =>
        {
            vRow.a_vGuildData = vGuild;
            vRow.ResetITEM(vGuild.m_eGuildListItemType, vGuild.a_iGuildNo, m_vParentView, null);
        });
}

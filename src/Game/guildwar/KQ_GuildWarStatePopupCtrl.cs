using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Popup with the current state of the war: the ranking of the player's own guild members on a territory, or the
/// ranking of all guilds in the plunder.
/// </summary>
public class KQ_GuildWarStatePopupCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Views, by <see cref="KQ_StateView"/>.</summary>
    [Needed]
    public KQ_GuildPopupTabView?[] m_vPopupTabView = [];

    /// <summary>Headings, by <see cref="KQ_StateView"/>.</summary>
    [Needed]
    public SceneObject[] m_vTabToggle = [];

    private KQ_GuildPopupTabView? m_vCurrentTabView;

    public enum KQ_StateView
    {
        personal_rank,
        plunder_result,
    }

    /// <summary>The territory whose ranking is shown. Null in a plunder.</summary>
    public KQ_GuildTerritoryMapData? a_vMapDATA { get; private set; }

    /// <summary>Opens the popup. If it is already open, a new one replaces it.</summary>
    public static KQ_GuildWarStatePopupCtrl? Open()
    {
        var vScreen = CurrentScreen;
        if (vScreen == null)
            return null;

        vScreen.DestroyUI(vScreen.a_vGuildWarStatePopupCtrl?.Owner);
        var vPopup = vScreen.AddPopup<KQ_GuildWarStatePopupCtrl>(KQ_Constant.m_strGuildWarStatePopupUI);
        vScreen.a_vGuildWarStatePopupCtrl = vPopup;
        return vPopup;
    }

    public void AddShownValues(ref StateHash hash) => hash.AddServerDate();

    public void Redraw() => m_vCurrentTabView.OrNull()?.ResetTabView();

    /// <summary>Shows the ranking of all guilds in the plunder.</summary>
    public void ResetCTRL() => ShowView(KQ_StateView.plunder_result);

    /// <summary>Shows the ranking of the player's own guild members on a territory.</summary>
    public void ResetCTRL(KQ_GuildTerritoryMapData vTerritory)
    {
        a_vMapDATA = vTerritory;
        ShowView(KQ_StateView.personal_rank);
    }

    public void OnTabChagne(KQ_GuildPopupTabView? vTabView)
    {
        if (vTabView == null || vTabView == m_vCurrentTabView)
            return;

        m_vCurrentTabView = vTabView;
        Array.ForEach(m_vPopupTabView, vView => vView.OrNull()?.Owner.SetActive(vView == vTabView));
        vTabView.ResetTabView();
    }

    private void ShowView(KQ_StateView eView)
    {
        Owner.SetActive(true);
        m_vTabToggle.ShowOnly((int)eView);
        OnTabChagne(m_vPopupTabView.At((int)eView));
    }
}

/// <summary>Ranking of the player's own guild members on a territory.</summary>
public class KQ_GuildTerritoryPersonalRankFrame : KQ_GuildPopupTabView
{
    [Needed]
    public KQ_GuildWarStatePopupCtrl m_vParent = null!;

    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vHeading = null!;

    /// <summary>Loads the ranking of the selected territory.</summary>
    public override void ResetTabView()
    {
        var vTerritory = m_vParent.a_vMapDATA;
        if (vTerritory == null)
            return;

        ResetFormatKEY(m_vHeading, "text_key_territory_fighters_of", new LocalizedText(vTerritory.a_strMapNameKEY));
        StartRequest(
            Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
                (byte)vTerritory.a_iID,
                CreateEventDelegate(this, nameof(OnMemberRankingRepsonse))
            )
        );
    }

    public void OnMemberRankingRepsonse(KQ_GuildTerriRankMemberData[]? vFighters) => DoEntryList(vFighters ?? []);

    public void DoEntryList(KQ_GuildTerriRankMemberData[] vFighters) =>
        m_vList.Show(
            KQ_GuildManagementInnerFrame.m_strGuildListItem,
            vFighters,
            (KQ_GuildMemberItemCtrl vRow, KQ_GuildTerriRankMemberData vFighter) =>
                vRow.ResetITEM(vFighter, Account.a_vGuild)
        );
}

using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>How the running war stands: the own members on one territory, or all guilds in the plunder.</summary>
public class KQ_GuildWarStatePopupCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>By <see cref="KQ_StateView"/>, like their headings.</summary>
    [Needed]
    public KQ_GuildPopupTabView?[] m_vPopupTabView = [];

    [Needed]
    public SceneObject[] m_vTabToggle = [];

    private KQ_GuildPopupTabView? m_vCurrentTabView;

    public enum KQ_StateView
    {
        personal_rank,
        plunder_result,
    }

    public KQ_GuildTerritoryMapData? a_vMapDATA { get; private set; }

    /// <summary>Takes the place of one that is open.</summary>
    public static KQ_GuildWarStatePopupCtrl? Open()
    {
        if (CurrentScreen is not { } vScreen)
            return null;

        vScreen.DestroyUI(vScreen.a_vGuildWarStatePopupCtrl?.Owner);
        return vScreen.a_vGuildWarStatePopupCtrl = vScreen.AddPopup<KQ_GuildWarStatePopupCtrl>(
            KQ_Constant.m_strGuildWarStatePopupUI
        );
    }

    public void AddShownValues(ref StateHash hash) => hash.AddServerDate();

    public void Redraw() => m_vCurrentTabView.OrNull()?.ResetTabView();

    public void ResetCTRL() => Show(KQ_StateView.plunder_result);

    public void ResetCTRL(KQ_GuildTerritoryMapData vLand)
    {
        a_vMapDATA = vLand;
        Show(KQ_StateView.personal_rank);
    }

    public void OnTabChagne(KQ_GuildPopupTabView? vTabView)
    {
        if (vTabView == null || vTabView == m_vCurrentTabView)
            return;

        m_vCurrentTabView = vTabView;
        Array.ForEach(m_vPopupTabView, vOne => vOne.OrNull()?.Owner.SetActive(vOne == vTabView));
        vTabView.ResetTabView();
    }

    private void Show(KQ_StateView eView)
    {
        Owner.SetActive(true);
        m_vTabToggle.ShowOnly((int)eView);
        OnTabChagne(m_vPopupTabView.At((int)eView));
    }
}

/// <summary>What the own guild's members have won on one territory.</summary>
public class KQ_GuildTerritoryPersonalRankFrame : KQ_GuildPopupTabView
{
    [Needed]
    public KQ_GuildWarStatePopupCtrl m_vParent = null!;

    [Needed]
    public GuildList m_vList = null!;

    [Needed]
    public Label m_vHeading = null!;

    public override void ResetTabView()
    {
        if (m_vParent.a_vMapDATA is not { } vLand)
            return;

        ResetFormatKEY(m_vHeading, "text_key_territory_fighters_of", new LocalizedText(vLand.a_strMapNameKEY));
        Request(
            Account.DoAPI_GUILD_LOAD_TERRIMEMBERRANK(
                (byte)vLand.a_iID,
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

using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// The battle tab of the guild screen. It shows the war that is open now: territories or plunder. While there is a
/// plunder, the player can also look at the territories with the arrow buttons.
/// </summary>
public partial class KQ_GuildBattleInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    /// <summary>Text keys of the two pages, by <see cref="KQ_Category"/>.</summary>
    private static readonly string[] m_strAreaCategoryKEYs =
    [
        "text_key_guild_area_category_001",
        "text_key_guild_area_category_003",
    ];

    /// <summary>Labels, by <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label?[] m_vLabel = [];

    /// <summary>Parts of the layout, by <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject?[] m_vGameObj = [];

    [Needed]
    public KQ_StageCtrl m_vStageCtrl = null!;

    /// <summary>Shown during the plunder, in place of the button that prepares a territory battle.</summary>
    [Needed]
    public SceneObject m_vPausedNote = null!;

    private KQ_Category m_eCategoryIndex;
    private KQ_GuildWarState m_eShownWar;
    private bool m_bAskedForTargets;

    /// <summary>The two pages of the tab: territories and plunder.</summary>
    public enum KQ_Category
    {
        Occupy,
        PlunderResult,
        Count,
    }

    public enum KQ_Label
    {
        LeagueRanking,
        AllRanking,
        PlunderPoint,
        AttackSuccess,
        DefenseFail,
        Team,
        WarStateTitle,
        Category,
        TerritoryRank,
        DifferencePoint,
        TerritoryPoint,
        GuildWarRewardTime,
        Count,
    }

    public enum KQ_GameObj
    {
        CategoryTerritory,
        CategoryPlunder,
        BronzNotice,
        TitleBronze,
        TitleMaster,
        NextPrevButton,
        DefenseButton,
        StartButton,
        ReadyButton,
        ViewTerritory,
        ViewPlunder,
        Count,
    }

    /// <summary>The button that begins a battle.</summary>
    public override SceneObject? FirstControl =>
        GetGameObj(m_eCategoryIndex == KQ_Category.Occupy ? KQ_GameObj.ReadyButton : KQ_GameObj.StartButton).OrNull();

    private static bool IsTerritoryWar => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Territory;

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public SceneObject? GetGameObj(KQ_GameObj eObject) => m_vGameObj.At((int)eObject);

    /// <summary>
    /// The tab depends on the war that is open now, on the player's rights in the guild, and on the guild, which is
    /// loaded again when a war has been settled.
    /// </summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.AddGuildMembership();
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        hash.AddIdentity(Account.a_vGuild);
    }

    /// <summary>Loads the tab's data again.</summary>
    public void Redraw() => KQ_GuildUI.Current?.UpdateGuildUI();

    public override void EndInnerFrame()
    {
        m_eShownWar = KQ_GuildWarState.Nothing;
        m_bAskedForTargets = false;
    }

    /// <summary>Shows the tab, first with the page of the war that is open now.</summary>
    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD == null)
            return;

        if (Account.a_vGuildMembers.Count == 0)
            StartRequest(Account.LoadOwnGuildMembers(CreateEventDelegate(this, nameof(OnMemberResponse))));

        // The page that the player has selected stays until another war begins. SelectPageOfWar notes the war in
        // m_eShownWar.
        var eWar = KQ_AccountCtrl.a_eWarState;
        bool bIsNewWar = eWar != KQ_GuildWarState.Nothing && eWar != m_eShownWar;
        if (bIsNewWar)
            SelectPageOfWar(eWar);

        ShowCategory(m_eCategoryIndex);
        AskOwnerToRecommendTerritories();

        // The player only chooses a party for territory battles.
        if (!IsTerritoryWar)
            ClosePartyPanels();
    }

    /// <summary>Closes the panels in which the player prepares a territory battle.</summary>
    private static void ClosePartyPanels()
    {
        KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.Owner.SetActive(false);
        KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.Owner.SetActive(false);
    }

    /// <summary>Selects the page of a war that has begun, and shows its name as the title.</summary>
    private void SelectPageOfWar(KQ_GuildWarState eWar)
    {
        m_eShownWar = eWar;
        m_bAskedForTargets = false;
        m_eCategoryIndex = IsTerritoryWar ? KQ_Category.Occupy : KQ_Category.PlunderResult;
        ResetFormatKEY(
            GetLabel(KQ_Label.WarStateTitle),
            IsTerritoryWar ? "text_key_ui_guild_territory" : "text_key_ui_guild_plunder"
        );
    }

    /// <summary>
    /// Does nothing, but has to exist: without a callback, the load of the members leaves out their heroes.
    /// </summary>
    public void OnMemberResponse(KQ_GuildMember[] vMembers) { }

    public void DoPrevAreaCategory() => ShowOtherCategory();

    public void DoNextAreaCategory() => ShowOtherCategory();

    /// <summary>Shows the parts of the layout that belong to the selected page, the open war and the league.</summary>
    public void ResetObject(bool bTerritoryWar, bool bBronze)
    {
        ShowPartsOfWar(bTerritoryWar);
        bool bIsPlunderPage = m_eCategoryIndex == KQ_Category.PlunderResult;
        ShowParts(!bIsPlunderPage, KQ_GameObj.CategoryTerritory, KQ_GameObj.ViewTerritory);
        ShowParts(
            bIsPlunderPage,
            KQ_GameObj.CategoryPlunder,
            KQ_GameObj.ViewPlunder,
            KQ_GameObj.StartButton,
            KQ_GameObj.DefenseButton
        );
        if (bIsPlunderPage)
            ShowPartsOfLeague(bBronze);
    }

    /// <summary>
    /// During the territory war, a button prepares a battle. During the plunder, a note says that such battles are
    /// paused, and the player can turn to the other page.
    /// </summary>
    private void ShowPartsOfWar(bool bTerritoryWar)
    {
        ShowParts(bTerritoryWar, KQ_GameObj.ReadyButton);
        ShowParts(!bTerritoryWar, KQ_GameObj.NextPrevButton);
        m_vPausedNote.SetActive(!bTerritoryWar);
    }

    private void ShowPartsOfLeague(bool bBronze)
    {
        ShowParts(bBronze, KQ_GameObj.TitleBronze, KQ_GameObj.BronzNotice);
        ShowParts(!bBronze, KQ_GameObj.TitleMaster);
        GetLabel(KQ_Label.Team).OrNull()?.Owner.SetActive(bBronze);
    }

    /// <summary>Opens the popup with the current state of the war.</summary>
    public void OnButtonState()
    {
        if (KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder)
        {
            KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL();
            return;
        }

        var vTerritory = a_vCurrSelectedArea?.a_vDATA;
        if (vTerritory != null)
            KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL(vTerritory);
    }

    private void ShowOtherCategory() =>
        ShowCategory(m_eCategoryIndex == KQ_Category.Occupy ? KQ_Category.PlunderResult : KQ_Category.Occupy);

    /// <summary>Shows a page and loads its data.</summary>
    private void ShowCategory(KQ_Category eCategory)
    {
        m_eCategoryIndex = eCategory;
        ResetFormatKEY(GetLabel(KQ_Label.Category), m_strAreaCategoryKEYs[(int)eCategory]);
        ResetObject(IsTerritoryWar, a_vGUILD?.a_eLeague == KQ_GuildLeague.Bronze);
        if (eCategory == KQ_Category.PlunderResult)
        {
            RequestPlunderInfo();
            return;
        }

        StartRequest(
            Account.DoAPI_GUILD_LOAD_TERRITORYINFO(CreateEventDelegate(this, nameof(OnTerritoryInfoResponse)))
        );
    }

    private void ShowParts(bool bShown, params ReadOnlySpan<KQ_GameObj> vObjects)
    {
        foreach (var eObject in vObjects)
            GetGameObj(eObject).OrNull()?.SetActive(bShown);
    }
}

using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// The battle tab. It shows the war that is being fought; during a plunder its arrows also lead to the territories.
/// </summary>
public partial class KQ_GuildBattleInnerFrame : KQ_GuildViewInnerFrameBase, ILiveView
{
    private static readonly string[] m_strAreaCategoryKEYs =
    [
        "text_key_guild_area_category_001",
        "text_key_guild_area_category_003",
    ];

    /// <summary>By <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label?[] m_vLabel = [];

    /// <summary>By <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject?[] m_vGameObj = [];

    [Needed]
    public KQ_StageCtrl m_vStageCtrl = null!;

    private KQ_Category m_eCategoryIndex;
    private KQ_GuildWarState m_eShownWar;
    private bool m_bAskedForTargets;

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

    private static bool IsTerritoryWar => KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Territory;

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public SceneObject? GetGameObj(KQ_GameObj eObject) => m_vGameObj.At((int)eObject);

    /// <summary>
    /// The war's state, the rights in it, and what a settlement changes, after which the guild is loaded anew.
    /// </summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.AddGuildMembership();
        hash.Add((long)KQ_AccountCtrl.a_eWarState);
        hash.AddIdentity(Account.a_vGuild);
        hash.Add(Account.a_bDBSync);
    }

    /// <summary>Asks the service again, which it can't in the middle of a reload.</summary>
    public void Redraw()
    {
        if (Account.a_bDBSync)
            KQ_GuildUI.Current?.UpdateGuildUI();
    }

    public override void EndInnerFrame() =>
        (m_eShownWar, m_bAskedForTargets, m_iRankedLand) = (KQ_GuildWarState.Nothing, false, 0);

    public override void ResetInnerFrame(KQ_GuildBaseView? vParentView)
    {
        base.ResetInnerFrame(vParentView);
        if (vParentView == null || a_vGUILD is not { } vGuild)
            return;

        if (Account.a_vGuildMembers.Count == 0)
        {
            Request(
                Account.DoAPI_GUILD_LOAD_MEMBER(
                    OwnGuildNo,
                    Account.a_lSerialNO,
                    vGuild.a_iHonor,
                    CreateEventDelegate(this, nameof(OnMemberResponse)),
                    null
                )
            );
        }

        // Until the war changes, the player keeps the side that he has turned to.
        if (KQ_AccountCtrl.a_eWarState != KQ_GuildWarState.Nothing && KQ_AccountCtrl.a_eWarState != m_eShownWar)
        {
            (m_eShownWar, m_bAskedForTargets) = (KQ_AccountCtrl.a_eWarState, false);
            m_eCategoryIndex = IsTerritoryWar ? KQ_Category.Occupy : KQ_Category.PlunderResult;
            ResetFormatKEY(
                GetLabel(KQ_Label.WarStateTitle),
                IsTerritoryWar ? "text_key_ui_guild_territory" : "text_key_ui_guild_plunder"
            );
        }

        TurnCategory(0);
        ResetOwnerOption();
        if (!IsTerritoryWar)
        {
            KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.Owner.SetActive(false);
            KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.Owner.SetActive(false);
        }
    }

    /// <summary>Nothing is left to do, but only a load with a completion also fetches the members' heroes.</summary>
    public void OnMemberResponse(KQ_GuildMember[] vMembers) { }

    public void DoPrevAreaCategory() => TurnCategory(-1);

    public void DoNextAreaCategory() => TurnCategory(1);

    public void ResetObject(bool bTerritoryWar, bool bBronze)
    {
        var bPlunder = m_eCategoryIndex == KQ_Category.PlunderResult;
        Switch(!bPlunder, KQ_GameObj.CategoryTerritory, KQ_GameObj.ViewTerritory);
        Switch(
            bPlunder,
            KQ_GameObj.CategoryPlunder,
            KQ_GameObj.ViewPlunder,
            KQ_GameObj.StartButton,
            KQ_GameObj.DefenseButton
        );
        Switch(!bTerritoryWar, KQ_GameObj.NextPrevButton);
        Switch(bTerritoryWar, KQ_GameObj.ReadyButton);
        if (!bPlunder)
            return;

        Switch(bBronze, KQ_GameObj.TitleBronze, KQ_GameObj.BronzNotice);
        Switch(!bBronze, KQ_GameObj.TitleMaster);
        GetLabel(KQ_Label.Team).OrNull()?.Owner.SetActive(bBronze);
    }

    public void OnButtonState()
    {
        if (KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder)
            KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL();
        else if (a_vCurrSelectedArea?.a_vDATA is { } vLand)
            KQ_GuildWarStatePopupCtrl.Open()?.ResetCTRL(vLand);
    }

    private void TurnCategory(int iBy)
    {
        m_eCategoryIndex = (KQ_Category)(
            (int)(m_eCategoryIndex + iBy + (int)KQ_Category.Count) % (int)KQ_Category.Count
        );
        ResetFormatKEY(GetLabel(KQ_Label.Category), m_strAreaCategoryKEYs[(int)m_eCategoryIndex]);
        ResetObject(IsTerritoryWar, a_vGUILD?.a_eLeague == KQ_GuildLeague.Bronze);
        if (m_eCategoryIndex == KQ_Category.Occupy)
        {
            Request(
                Account.DoAPI_GUILD_LOAD_TERRITORYINFO(CreateEventDelegate(this, nameof(OnTerritoryInfoResponse)), 0)
            );
        }
        else
        {
            RequestPlunderInfo();
        }
    }

    private void Switch(bool bShown, params ReadOnlySpan<KQ_GameObj> vObjects)
    {
        foreach (var eObject in vObjects)
            GetGameObj(eObject).OrNull()?.SetActive(bShown);
    }
}

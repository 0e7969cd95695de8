using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Base class of the cards that show a territory and the guild that holds it.</summary>
public abstract class TerritoryCard : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vPicture = null!;

    [Needed]
    public Label m_vStageName = null!,
        m_vOccupyGuildName = null!,
        m_vTerriPoint = null!;

    /// <summary>Symbol of the guild that holds the territory: [0] mark, [1] frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    /// <summary>Shown in place of the symbol if no guild holds the territory.</summary>
    [Needed]
    public SceneObject m_vNoSymbol = null!;

    public KQ_GuildTerritoryMapData? a_vDATA { get; private set; }

    /// <summary>Returns the stage in which the territory is fought over.</summary>
    public static KQ_StageData? StageOf(KQ_GuildTerritoryMapData vLand) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vLand.a_iTerritoryStageID);

    /// <summary>
    /// Shows a territory. The name of the guild that holds it is green if it is the player's own guild.
    /// </summary>
    protected void ShowTerritory(KQ_GuildTerritoryMapData vTerritory)
    {
        a_vDATA = vTerritory;
        m_vPicture.SpriteName = StageOf(vTerritory)?.a_strStageImageNameKey ?? "";
        ResetFormatKEY(m_vStageName, vTerritory.a_strMapNameKEY);

        var vHolder = vTerritory.Holder;
        bool bIsHeld = vHolder != null;
        if (vHolder == null)
        {
            ResetFormatKEY(m_vOccupyGuildName, "text_key_ui_guild_territory_no_occupy", "");
            m_vOccupyGuildName.Colour = Theme.Colours["text3"];
        }
        else
        {
            ResetFormatKEY(m_vOccupyGuildName, PlainFormatKey, vHolder.a_strGuildName);
            m_vOccupyGuildName.Colour = Theme.Colours[vHolder.a_iGuildNo == OwnGuildNo ? "success" : "text1"];
        }

        ResetWealth(m_vTerriPoint, vHolder?.a_iTerriPoint ?? 0);
        m_vTerriPoint.Owner.SetActive(bIsHeld);
        m_vNoSymbol.SetActive(!bIsHeld);
        Array.ForEach(m_vSymbol, vPart => vPart.Owner.SetActive(bIsHeld));
        ShowSymbol(vHolder?.a_iSymbol ?? 0, m_vSymbol);
    }
}

/// <summary>Card of a territory in the popup with the war's results.</summary>
public class KQ_TerritoryResultItemCtrl : TerritoryCard
{
    public void ResetItem(KQ_GuildTerritoryMapData? vDATA)
    {
        if (vDATA != null)
            ShowTerritory(vDATA);
    }
}

/// <summary>
/// Card of a territory in the battle tab. The player can select it, and the guild's owner can recommend it to the
/// members.
/// </summary>
public class KQ_GuildTerritoryAreaItemCtrl : TerritoryCard
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public KQ_StageCtrl m_vStageCTRL = null!;

    [Needed]
    public Label m_vLevel = null!;
    public SceneObject? m_vPlunderWarning;

    /// <summary>[0] the owner's button to recommend the territory, [1] the mark that all other members see.</summary>
    [Needed]
    public SceneObject[] m_vTargets = [];

    /// <summary>Check mark on the owner's button.</summary>
    [Needed]
    public SceneObject m_vTargetMark = null!;

    private Callback? m_vItemReactionDelegate;

    public KQ_StageCtrl a_vStageCTRL => m_vStageCTRL;

    /// <summary>Shows a territory.</summary>
    /// <param name="vReaction">Gets this card when the player taps it.</param>
    public void ResetITEM(
        KQ_GuildTerritoryMapData? vLand,
        [CallbackArguments(typeof(KQ_GuildTerritoryAreaItemCtrl))] Callback? vReaction
    )
    {
        if (vLand == null || vReaction == null)
            return;

        m_vItemReactionDelegate = vReaction;
        m_vStageCTRL.a_iStageID = KQ_AccountCtrl.a_eWarState switch
        {
            KQ_GuildWarState.Territory => vLand.a_iTerritoryStageID,
            KQ_GuildWarState.Plunder => vLand.a_iPlunderStageID,
            _ => m_vStageCTRL.a_iStageID,
        };
        ShowTerritory(vLand);
        ResetFormatKEY(m_vLevel, "text_key_ui_format_level", StageOf(vLand)?.a_iCoreLevel ?? 1);
        ResetTarget();
    }

    /// <summary>Shows whether the guild's owner recommends this territory.</summary>
    public void ResetTarget()
    {
        bool bIsTarget = a_vDATA != null && Account.a_vGuild?.a_iTargetTerritory.Contains(a_vDATA.a_iID) == true;
        if (OwnPosition == KQ_GuildMemberPositionType.owner)
            m_vTargets.ShowOnly(0);
        else if (bIsTarget)
            m_vTargets.ShowOnly(1);
        else
            m_vTargets.HideAll();

        m_vTargetMark.SetActive(bIsTarget);
    }

    /// <summary>Selects the territory.</summary>
    public void OnClickITEM()
    {
        m_vItemReactionDelegate?.SetValue(0, this);
        ExecDelegate(m_vItemReactionDelegate);
    }

    /// <summary>
    /// Recommends this territory to the members, or withdraws the recommendation. The owner can recommend two.
    /// </summary>
    public void OnClickTarget()
    {
        var vGuild = Account.a_vGuild;
        if (a_vDATA == null || vGuild == null)
            return;

        const int FreePlace = 0;
        int[] iNewTargets = [.. vGuild.a_iTargetTerritory];
        int iPlaceOfThisTerritory = Array.IndexOf(iNewTargets, a_vDATA.a_iID);
        int iFreePlace = Array.IndexOf(iNewTargets, FreePlace);
        if (iPlaceOfThisTerritory >= 0)
        {
            iNewTargets[iPlaceOfThisTerritory] = FreePlace;
        }
        else if (iFreePlace >= 0)
        {
            iNewTargets[iFreePlace] = a_vDATA.a_iID;
        }
        else
        {
            ShowToast("text_key_territory_two_targets");
            return;
        }

        CurrentScreen?.StartWithInputLocked(SaveTargets(vGuild, iNewTargets));
    }

    /// <summary>Shows the new recommendations at once, and the old ones again if they could not be saved.</summary>
    private IEnumerator SaveTargets(KQ_Guild vGuild, int[] iNewTargets)
    {
        int[] iOldTargets = vGuild.a_iTargetTerritory;
        vGuild.a_iTargetTerritory = iNewTargets;
        ResetTarget();
        yield return Account.DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(iNewTargets[0], iNewTargets[1], vResponse: null);

        // A successful reply replaces iNewTargets with an array of its own.
        bool bHasFailed = ReferenceEquals(vGuild.a_iTargetTerritory, iNewTargets);
        if (bHasFailed)
            vGuild.a_iTargetTerritory = iOldTargets;

        this.OrNull()?.ResetTarget();
    }

    public void OnSelectNotify(bool bSelected) => m_vButton.Chosen = bSelected;

    public void OnPlunderWarningNotify(bool bShown) => m_vPlunderWarning.OrNull()?.SetActive(bShown);

    /// <summary>
    /// Returns the plunder stage of this territory if it shows the mark for recommended territories, otherwise 0.
    /// </summary>
    public int GetTargetState()
    {
        bool bShowsMark = m_vTargets.Length == 2 && m_vTargets[1].Active;
        return bShowsMark ? a_vDATA?.a_iPlunderStageID ?? 0 : 0;
    }
}

/// <summary>
/// Asks the guild's owner to recommend two territories to the members. The owner can choose them or leave it to the
/// service.
/// </summary>
public class KQ_GuildTerritoryTargetSettingCtrl : KQ_SimpleComp
{
    /// <summary>Territory number that lets the service choose.</summary>
    private const int ChosenByService = -1;

    private Callback? m_vAutoResponse;

    public void ResetCTRL(Callback? vResponse) => m_vAutoResponse = vResponse;

    public void OnTargetSelect_SELF() => Owner.SetActive(false);

    public void OnTargetSElect_AUTO()
    {
        Owner.SetActive(false);
        StartRequest(Account.DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(ChosenByService, ChosenByService, m_vAutoResponse));
    }
}

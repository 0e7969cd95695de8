using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>A territory's picture with its name, and the guild that holds it.</summary>
public abstract class TerritoryCard : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vPicture = null!;

    [Needed]
    public Label m_vStageName = null!,
        m_vOccupyGuildName = null!,
        m_vTerriPoint = null!;

    /// <summary>The holder's mark and frame.</summary>
    [Needed]
    public Sprite[] m_vSymbol = [];

    /// <summary>The empty place of a symbol.</summary>
    [Needed]
    public SceneObject m_vNoSymbol = null!;

    public KQ_GuildTerritoryMapData? a_vDATA { get; private set; }

    public static KQ_StageData? StageOf(KQ_GuildTerritoryMapData vLand) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vLand.a_iTerritoryStageID);

    protected void Show(KQ_GuildTerritoryMapData vLand)
    {
        var vHolder = (a_vDATA = vLand).Holder;
        m_vPicture.SpriteName = StageOf(vLand)?.a_strStageImageNameKey ?? "";
        ResetFormatKEY(m_vStageName, vLand.a_strMapNameKEY);
        ResetFormatKEY(
            m_vOccupyGuildName,
            vHolder == null ? "text_key_ui_guild_territory_no_occupy" : PlainFormatKey,
            vHolder?.a_strGuildName ?? ""
        );
        m_vOccupyGuildName.Colour = Theme.Colours[
            vHolder == null ? "text3"
            : vHolder.a_iGuildNo == OwnGuildNo ? "success"
            : "text1"
        ];
        ResetWealth(m_vTerriPoint, vHolder?.a_iTerriPoint ?? 0);
        m_vTerriPoint.Owner.SetActive(vHolder != null);
        m_vNoSymbol.SetActive(vHolder == null);
        Array.ForEach(m_vSymbol, vPart => vPart.Owner.SetActive(vHolder != null));
        DrawSymbol(vHolder?.a_iSymbol ?? 0, m_vSymbol);
    }
}

/// <summary>A territory in the popup of the war's results.</summary>
public class KQ_TerritoryResultItemCtrl : TerritoryCard
{
    public void ResetItem(KQ_GuildTerritoryMapData? vDATA)
    {
        if (vDATA != null)
            Show(vDATA);
    }
}

/// <summary>A territory in the battle tab, where it can be chosen and the owner can make it a target.</summary>
public class KQ_GuildTerritoryAreaItemCtrl : TerritoryCard
{
    [Needed]
    public Button m_vButton = null!;

    [Needed]
    public KQ_StageCtrl m_vStageCTRL = null!;

    [Needed]
    public Label m_vLevel = null!;
    public SceneObject? m_vPlunderWarning;

    /// <summary>The owner's button, and the mark that the others see.</summary>
    [Needed]
    public SceneObject[] m_vTargets = [];

    /// <summary>The mark on the owner's button.</summary>
    [Needed]
    public SceneObject m_vTargetMark = null!;

    private Callback? m_vItemReactionDelegate;

    public KQ_StageCtrl a_vStageCTRL => m_vStageCTRL;

    /// <param name="vReaction">Gets this entry when it is tapped.</param>
    public void ResetITEM(KQ_GuildTerritoryMapData? vLand, Callback? vReaction)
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
        Show(vLand);
        ResetFormatKEY(m_vLevel, "text_key_ui_format_level", StageOf(vLand)?.a_iCoreLevel ?? 1);
        ResetTarget();
    }

    public void ResetTarget()
    {
        var bTargeted = a_vDATA != null && Account.a_vGuild?.a_iTargetTerritory.Contains(a_vDATA.a_iID) == true;
        m_vTargets.ShowOnly(
            OwnPosition == KQ_GuildMemberPositionType.owner ? 0
            : bTargeted ? 1
            : -1
        );
        m_vTargetMark.SetActive(bTargeted);
    }

    public void OnClickITEM()
    {
        m_vItemReactionDelegate?.SetValue(0, this);
        ExecDelegate(m_vItemReactionDelegate);
    }

    public void OnClickTarget()
    {
        if (a_vDATA == null || Account.a_vGuild is not { } vGuild)
            return;

        var (vSaved, iOwn) = (vGuild.a_iTargetTerritory, Array.IndexOf(vGuild.a_iTargetTerritory, a_vDATA.a_iID));
        var iPlace = iOwn >= 0 ? iOwn : Array.IndexOf(vSaved, 0);
        if (iPlace < 0)
        {
            Toast("text_key_territory_two_targets");
            return;
        }

        int[] vWanted = [.. vSaved];
        vWanted[iPlace] = iOwn >= 0 ? 0 : a_vDATA.a_iID;
        vGuild.a_iTargetTerritory = vWanted;
        ResetTarget();
        CurrentScreen?.StartWithInputLocked(Save());

        // A good reply brings a pair of its own.
        IEnumerator Save()
        {
            yield return Account.DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(vWanted[0], vWanted[1], null);
            if (vGuild.a_iTargetTerritory == vWanted)
                vGuild.a_iTargetTerritory = vSaved;
            this.OrNull()?.ResetTarget();
        }
    }

    public void OnSelectNotify(bool bSelected) => m_vButton.Chosen = bSelected;

    public void OnPlunderWarningNotify(bool bShown) => m_vPlunderWarning.OrNull()?.SetActive(bShown);

    /// <summary>The plunder stage of a territory that shows the members' mark; else 0.</summary>
    public int GetTargetState() => m_vTargets is [_, { Active: true }] ? a_vDATA?.a_iPlunderStageID ?? 0 : 0;
}

/// <summary>Asks an owner whose guild lacks a target whether he wants to choose, or to have both chosen.</summary>
public class KQ_GuildTerritoryTargetSettingCtrl : KQ_SimpleComp
{
    private const int Choose = -1;

    private Callback? m_vAutoResponse;

    public void ResetCTRL(Callback? vResponse) => m_vAutoResponse = vResponse;

    public void OnTargetSelect_SELF() => Owner.SetActive(false);

    public void OnTargetSElect_AUTO()
    {
        Owner.SetActive(false);
        Request(Account.DoAPI_GUILD_SAVE_RECOMMANDTERRITORY(Choose, Choose, m_vAutoResponse));
    }
}

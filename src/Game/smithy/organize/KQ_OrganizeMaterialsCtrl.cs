namespace Orvane.Game;

/// <summary>
/// Popup that makes room in the inventory. It uses all items of the selected grades as materials for each other, so
/// that few items with a high level are left.
/// </summary>
public class KQ_OrganizeMaterialsCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string m_strObjectITEM = "Prefabs/UI/Common/ui_organize_object_item";

    /// <summary>Parent of the rows, one for each grade.</summary>
    [Needed]
    public SceneObject m_vObjectTable = null!;

    /// <summary>Pictures of the inventory's tabs, by <see cref="KQ_ItemTabType"/>.</summary>
    [Needed]
    public SceneObject[] m_vTabIMGs = [];

    /// <summary>Shows the guild's bonuses on experience.</summary>
    [Needed]
    public Label m_vBuffInfoLabel = null!;

    /// <summary>Button that starts, with the total price.</summary>
    [Needed]
    public PriceButton m_vTotalCostByGrade = null!;

    private readonly List<KQ_OrganizeObjectItemCtrl> m_vRows = [];
    private Callback? m_vCloseDelegate;
    private KQ_ItemTabType m_eTabType;

    // The guild's bonuses in percent, see GrowthBonus.
    private int m_iGuildSkillBuffValue;
    private int m_iGuildTerritoryRankBuffValue;
    private long m_lTotalCost;

    /// <summary>True while items are being levelled up.</summary>
    [NotContent]
    public bool IsWorking { get; private set; }

    /// <summary>Shows the items of a tab.</summary>
    /// <param name="vCloseDelegate">
    /// Runs when the popup closes. Its first argument becomes true if items have changed.
    /// </param>
    public void ResetCTRL(KQ_ItemTabType eTabType, Callback? vCloseDelegate)
    {
        m_eTabType = eTabType;
        m_vCloseDelegate = vCloseDelegate;
        m_vTabIMGs.ElementAtOrDefault((int)eTabType)?.SetActive(true);
        ResetBuffInfo();
        ResetObjectView();
        OnClickEvent();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddGrowthBonus();

    /// <summary>Called when the guild's bonuses have changed. Plans the work again with the new ones.</summary>
    public void Redraw()
    {
        // The items that are being levelled up now were planned with the old bonuses.
        if (IsWorking)
            return;

        ResetBuffInfo();
        foreach (var vRow in m_vRows)
            vRow.ResetBonus(m_iGuildSkillBuffValue, m_iGuildTerritoryRankBuffValue);

        OnClickEvent();
    }

    /// <summary>Shows the total price. Called when the player has selected or deselected a grade.</summary>
    public void OnClickEvent()
    {
        m_lTotalCost = m_vRows.Sum(vRow => vRow.a_lCost);
        var hasTargets = m_vRows.Exists(vRow => vRow.a_dicTARGETs.Count > 0);
        m_vTotalCostByGrade.Show(m_lTotalCost, hasTargets);
        ResetWealthK(m_vTotalCostByGrade.m_vPrice, m_lTotalCost);
    }

    /// <summary>Called by the start button.</summary>
    public void TryOrganizeMaterials()
    {
        if (m_lTotalCost > Account.a_lGold)
            SmithyTexts.Refuse(Localization.Get("text_key_ui_gold_shortage"));
        else if (!IsWorking)
            Start(DoOrganizeMaterials());
    }

    /// <summary>Closes the popup, unless items are being levelled up.</summary>
    public void DoClosePopup()
    {
        if (!IsWorking)
            CurrentScreen?.DestroyUI(Owner);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        ExecDelegate(m_vCloseDelegate);
    }

    /// <summary>
    /// Shows how much more experience items get when they are levelled up, in percent. One bonus comes from a skill of
    /// the guild, the other one from the player's rank in the last territory war.
    /// </summary>
    private void ResetBuffInfo()
    {
        var vGuild = Account.a_vGuild;

        // The first skills of a guild are for levelling up items, one for each tab.
        var btSkillLevel = vGuild?.a_vSKILLs.ElementAtOrDefault((int)m_eTabType)?.a_btLevel ?? 0;
        m_iGuildSkillBuffValue = btSkillLevel * (int)GrowthBonus.GetBonusPerLevel(m_eTabType);
        m_iGuildTerritoryRankBuffValue = vGuild == null ? 0 : (int)Account.a_vGuildPersonalInfo.a_fBounsReinforceValue;
        ResetFormatKEY(
            m_vBuffInfoLabel,
            "text_key_ui_guild_skill_applying_format",
            m_iGuildSkillBuffValue,
            m_iGuildTerritoryRankBuffValue
        );
    }

    /// <summary>Creates a row for each grade that can be used.</summary>
    private void ResetObjectView()
    {
        var iLowest = (int)KQ_FormulaData.GetOrganizeMaterialsGrade(isMin: true);
        var iHighest = (int)KQ_FormulaData.GetOrganizeMaterialsGrade(isMin: false);
        for (var iGrade = iLowest; iGrade <= iHighest; iGrade++)
        {
            var vRow = CurrentScreen?.AddItem<KQ_OrganizeObjectItemCtrl>(m_strObjectITEM, m_vObjectTable).OrNull();
            if (vRow == null)
                continue;

            m_vRows.Add(vRow);
            vRow.ResetCTRL(
                m_eTabType,
                (KQ_ItemGradeType)iGrade,
                m_iGuildSkillBuffValue,
                m_iGuildTerritoryRankBuffValue,
                vClickEvent: CreateEventDelegate(this, nameof(OnClickEvent))
            );
        }
    }

    /// <summary>
    /// Levels up one item after the other, as the rows have planned it. Stops at the first failure, and closes the
    /// popup then.
    /// </summary>
    private IEnumerator DoOrganizeMaterials()
    {
        var vPlan = m_vRows.SelectMany(vRow => vRow.a_dicTARGETs).ToList();
        if (vPlan.Count == 0)
            yield break;

        IsWorking = true;

        // The first argument tells the screen that has opened the popup whether items have changed.
        m_vCloseDelegate?.SetValue(0, true);
        var vWaitUI = CurrentScreen?.AddDynamicUI(KQ_AccountCtrl.m_strWaitUI, Owner);
        var hasFailed = false;
        foreach (var (lTarget, vMaterials) in vPlan)
        {
            yield return LevelUp(lTarget, vMaterials, vWaitUI);

            // If a material still exists, the service has not used it.
            hasFailed = Account.m_bAPIResultFail || Account.GetItem(vMaterials[0].a_lGUID) != null;
            if (hasFailed)
                break;
        }

        IsWorking = false;
        KQ_MissionMGR.a_inst.LoadProgressWithNextUpdate(KQ_MissionConditionType.gear_levelup);
        CurrentScreen?.DestroyUI(vWaitUI);
        if (hasFailed)
            DoClosePopup();
        else
            ShowSuccess();
    }

    private static IEnumerator LevelUp(long lTarget, List<KQ_GearItem> vMaterials, SceneObject? vWaitUI)
    {
        var strSerials = string.Join(',', vMaterials.Select(vMaterial => vMaterial.a_lGUID));
        return Account.DoAPI_ITEM_GORW_NEW(
            bCash: false,
            bTutorial: false,
            lTarget,
            vMaterials.Count,
            strSerials,
            vWaitUI
        );
    }

    /// <summary>Tells the player that the work is done. The popup closes together with the message.</summary>
    private void ShowSuccess()
    {
        Sounds.Play("ui_forge_good");
        Callback?[] vClose = [CreateEventDelegate(this, nameof(DoClosePopup))];
        CurrentScreen?.MessageBox(
            KQ_MBType.OneButton,
            Localization.Get("text_key_ui_organize_materials_finish"),
            [m_strOkKEY],
            [vClose, vClose]
        );
    }
}

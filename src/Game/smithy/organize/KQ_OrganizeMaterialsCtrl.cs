namespace Orvane.Game;

/// <summary>Makes room in the bag by growing many items of one tab at once.</summary>
public class KQ_OrganizeMaterialsCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string m_strObjectITEM = "Prefabs/UI/Common/ui_organize_object_item";

    [Needed]
    public SceneObject m_vObjectTable = null!;

    /// <summary>By <see cref="KQ_ItemTabType"/>.</summary>
    [Needed]
    public SceneObject[] m_vTabIMGs = [];

    [Needed]
    public Label m_vBuffInfoLabel = null!;

    [Needed]
    public PriceButton m_vTotalCostByGrade = null!;

    private readonly List<KQ_OrganizeObjectItemCtrl> m_vRows = [];
    private Callback? m_vCloseDelegate;
    private KQ_ItemTabType m_eTabType;
    private int m_iGuildSkillBuffValue;
    private int m_iGuildTerritoryRankBuffValue;
    private long m_lTotalCost;

    [NotContent]
    public bool IsWorking { get; private set; }

    /// <param name="vCloseDelegate">Runs when the popup goes. Its first value becomes true once anything has been
    /// sent.</param>
    public void ResetCTRL(KQ_ItemTabType eTabType, Callback? vCloseDelegate)
    {
        (m_eTabType, m_vCloseDelegate) = (eTabType, vCloseDelegate);
        m_vTabIMGs.ElementAtOrDefault((int)eTabType)?.SetActive(true);
        ResetBuffInfo();
        ResetObjectView();
        OnClickEvent();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddGrowthBonus();

    /// <summary>What is being fed has been foretold already.</summary>
    public void Redraw()
    {
        if (IsWorking)
            return;

        ResetBuffInfo();
        m_vRows.ForEach(vRow => vRow.ResetBonus(m_iGuildSkillBuffValue, m_iGuildTerritoryRankBuffValue));
        OnClickEvent();
    }

    public void OnClickEvent()
    {
        m_lTotalCost = m_vRows.Sum(vRow => vRow.a_lCost);
        m_vTotalCostByGrade.Show(m_lTotalCost, m_vRows.Exists(vRow => vRow.a_dicTARGETs.Count > 0));
        ResetWealthK(m_vTotalCostByGrade.m_vPrice, m_lTotalCost);
    }

    public void TryOrganizeMaterials()
    {
        if (m_lTotalCost > Account.a_lGold)
            SmithyTexts.Refuse(Localization.Get("text_key_ui_gold_shortage"));
        else if (!IsWorking)
            Start(DoOrganizeMaterials());
    }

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

    private void ResetBuffInfo()
    {
        var vGuild = Account.a_vGuild;
        int iLevel = vGuild?.a_vSKILLs.ElementAtOrDefault((int)m_eTabType)?.a_btLevel ?? 0;
        m_iGuildSkillBuffValue = iLevel * (int)GrowthBonus.PerLevel(m_eTabType);
        m_iGuildTerritoryRankBuffValue = vGuild == null ? 0 : (int)Account.a_vGuildPersonalInfo.a_fBounsReinforceValue;
        ResetFormatKEY(
            m_vBuffInfoLabel,
            "text_key_ui_guild_skill_applying_format",
            m_iGuildSkillBuffValue,
            m_iGuildTerritoryRankBuffValue
        );
    }

    private void ResetObjectView()
    {
        int iLast = (int)KQ_FormulaData.GetOrganizeMaterialsGrade(false);
        for (int i = (int)KQ_FormulaData.GetOrganizeMaterialsGrade(true); i <= iLast; i++)
        {
            if (
                CurrentScreen?.AddItem<KQ_OrganizeObjectItemCtrl>(m_strObjectITEM, m_vObjectTable).OrNull()
                is not { } vRow
            )
            {
                continue;
            }

            m_vRows.Add(vRow);
            vRow.ResetCTRL(
                m_eTabType,
                (KQ_ItemGradeType)i,
                m_iGuildSkillBuffValue,
                m_iGuildTerritoryRankBuffValue,
                CreateEventDelegate(this, nameof(OnClickEvent))
            );
        }
    }

    private IEnumerator DoOrganizeMaterials()
    {
        var vPlan = m_vRows.SelectMany(vRow => vRow.a_dicTARGETs).ToList();
        if (vPlan.Count == 0)
            yield break;

        IsWorking = true;
        m_vCloseDelegate?.SetValue(0, true);
        var vWaitUI = CurrentScreen?.AddDynamicUI(KQ_AccountCtrl.m_strWaitUI, Owner);
        bool bFailed = false;
        foreach (var (lTarget, vMaterials) in vPlan.TakeWhile(_ => !bFailed))
        {
            string strSerials = string.Join(',', vMaterials.Select(vMaterial => vMaterial.a_lGUID));
            yield return Account.DoAPI_ITEM_GORW_NEW(false, false, lTarget, vMaterials.Count, strSerials, vWaitUI);
            bFailed = Account.m_bAPIResultFail || Account.GetItem(vMaterials[0].a_lGUID) != null;
        }

        IsWorking = false;
        CurrentScreen?.DestroyUI(vWaitUI);
        if (bFailed)
        {
            DoClosePopup();
            yield break;
        }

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

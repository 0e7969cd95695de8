namespace Orvane.Game;

/// <summary>A row that shows a resource with its picture, name and amount.</summary>
public partial class KQ_MaterialBoxItemCtrl : KQ_SimpleComp
{
    /// <summary>Parent of the picture.</summary>
    public SceneObject? m_vImageParent;

    /// <summary>Template of the picture.</summary>
    public SceneObject? m_vRewardImg;

    public Label? m_vName;
    public Label? m_vCount;
    public SceneObject? m_vNew;

    /// <summary>For halcons: how much of the price for the next upgrade the player has.</summary>
    public ProgressBar? m_vGaugeCtrl;

    /// <summary>For halcons: the best upgrade that the amount is enough for, such as "Rare › Hero".</summary>
    public Label? m_vUpgrade;

    /// <summary>From this amount on, resources are shown in thousands.</summary>
    private const int m_iShortenedFrom = 1_000_000;

    /// <summary>From this amount on, halcons are shown in thousands, because their row also shows the price.</summary>
    private const int HalconsShortenedFrom = 10_000;

    private KQ_IconCtrl? m_vIcon;

    /// <summary>Shows a resource. The format of its amount depends on its kind.</summary>
    /// <param name="iHottimeCount">Amount that a bonus event has added, or 0.</param>
    public void ResetITEM(KQ_ResourceType eResourceType, KQ_ResourceKind eKind, int iCount, int iHottimeCount)
    {
        m_vIcon = m_vIcon.OrNull() ?? KQ_IconCtrl.CreateImageCTRL(m_vRewardImg, m_vImageParent);
        if (!m_vIcon.Exists())
            return;

        var vImage = m_vIcon.ShowResource(eResourceType, iShopID: 0);
        ResetFormatKEY(m_vName, vImage?.m_NAME);
        m_vNew.OrNull()?.SetActive(false);
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(false);
        m_vUpgrade.OrNull()?.Owner.SetActive(false);
        ShowAmount(eResourceType, eKind, iCount, iHottimeCount);
    }

    /// <summary>Shows the amount of a resource, and what a bonus event has added to it.</summary>
    private void ShowAmount(KQ_ResourceType eResourceType, KQ_ResourceKind eKind, int iCount, int iHottimeCount)
    {
        if (eKind == KQ_ResourceKind.ancientforce)
            ShowAncientAmount(eResourceType, iCount);
        else if (eKind == KQ_ResourceKind.mineral)
            ShowMineralAmount(iCount, iHottimeCount);
        else if (iHottimeCount != 0)
            ResetWealthAdded(m_vCount, iCount, iHottimeCount);
        else
            ResetWealthK(m_vCount, iCount);
    }

    /// <summary>Shows the amount of a resource for ancient sets. All except the tickets have a limit.</summary>
    private void ShowAncientAmount(KQ_ResourceType eResourceType, int iCount)
    {
        if (eResourceType == KQ_ResourceType.ancient_change_ticket)
        {
            ResetWealthK(m_vCount, iCount);
            return;
        }

        int iMax = KQ_ResourceData.GetAncientResourcesCountMax(eResourceType);
        ResetFormatKEY(m_vCount, "text_key_ui_format_val_per_val", iCount, iMax);
    }

    private void ShowMineralAmount(int iCount, int iHottimeCount)
    {
        if (iHottimeCount != 0)
            ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val_hottime", iCount, iHottimeCount);
        else if (iCount < m_iShortenedFrom)
            ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
        else
            ResetWealthK(m_vCount, iCount);
    }

    /// <summary>
    /// Completes the row of a mineral if it is a halcon, a stone that upgrades items. Shows the price of the next
    /// upgrade, and which upgrade the player can already pay for.
    /// </summary>
    public void ResetMineral(KQ_MineralType eType)
    {
        bool isHalcon = eType <= KQ_MineralType.darkhalcon;
        if (!isHalcon)
            return;

        // Higher grades cost more. The row shows the lowest price that the player cannot pay yet.
        int iAmount = Account.GetMineral(eType);
        int iRequired = PriceOfNextUpgrade(iAmount);
        bool hasEnoughForAll = iRequired <= 0;
        if (hasEnoughForAll)
            return;

        // GetK writes high numbers in thousands.
        ResetFormatKEY(
            m_vCount,
            "text_key_ui_format_val_per_val",
            GetK(iAmount, HalconsShortenedFrom),
            GetK(iRequired, HalconsShortenedFrom)
        );
        m_vGaugeCtrl.OrNull()?.Owner.SetActive(true);
        m_vGaugeCtrl.OrNull()?.Value = Math.Min(1, iAmount / (float)iRequired);
        ShowBestPossibleUpgrade(iAmount);
    }

    /// <summary>
    /// Returns how many halcons the cheapest upgrade costs that the player cannot pay for yet. Each grade of items has
    /// its own price for the upgrade to the next grade.
    /// </summary>
    private static int PriceOfNextUpgrade(int iHalcons)
    {
        var eGradeBefore = KQ_ItemGradeData.GetNextGoalGradeType(iHalcons);
        return KQ_ItemGradeData.GetItemGradeData(eGradeBefore)?.a_iGradeupItem ?? 0;
    }

    /// <summary>Shows the grades before and after the best upgrade that a number of halcons can pay for.</summary>
    private void ShowBestPossibleUpgrade(int iHalcons)
    {
        var eGradeBefore = KQ_ItemGradeData.GetPossibleGradeType(iHalcons);
        if (eGradeBefore == KQ_ItemGradeType.none)
            return;

        m_vUpgrade.OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(
            m_vUpgrade,
            "text_key_format_shift",
            KQ_MineralInfoCtrl.FormatGrade(eGradeBefore),
            KQ_MineralInfoCtrl.FormatGrade(eGradeBefore + 1)
        );
    }

    /// <summary>Shows a number of health potions.</summary>
    public void ResetArenaITEM(int iCount)
    {
        ResetITEM(KQ_ResourceType.hp_potion, KQ_ResourceKind.etc, iCount, iHottimeCount: 0);
        ResetFormatKEY(m_vCount, "text_key_ui_format_magnification_val", iCount);
    }

    /// <summary>Returns an amount as a text, in thousands if it is at least <paramref name="iMax"/>.</summary>
    public static string GetK(int iValue, int iMax) => TextFormatter.Amount(iValue, iMax);
}

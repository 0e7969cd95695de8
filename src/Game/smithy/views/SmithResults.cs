namespace Orvane.Game;

/// <summary>The window in which the smith presents his work.</summary>
public class SmithResult : KQ_SimpleComp
{
    [Needed]
    public LocalizedLabel m_vTITLE = null!;

    [Needed]
    public ItemHeading m_vHeading = null!;

    [Needed]
    public ChangeSheet m_vSheet = null!;

    /// <summary>The rays, which a failure goes without.</summary>
    [Needed]
    public SceneObject m_vGlory = null!;

    [Needed]
    public Label m_vNote = null!;

    private string m_strSound = "";

    /// <summary>Gives the emptied sheet.</summary>
    public ChangeSheet Fill(string strTitleKEY, KQ_ItemBase vItem, bool bSuccess = true, string strNote = "")
    {
        ResetLocalizeKEY(m_vTITLE, strTitleKEY);
        m_vHeading.Show(vItem);
        m_vGlory.SetActive(bSuccess);
        m_vNote.Text = strNote;
        m_strSound = bSuccess ? "ui_forge_good" : "ui_forge_bad";
        return m_vSheet.Clear();
    }

    /// <summary>The effect that led here has kept the screen's input off.</summary>
    public void Present()
    {
        Owner.SetActive(true);
        Sounds.Play(m_strSound);
        CurrentScreen?.OnEnableUICamera();
    }
}

/// <summary>
/// Compares an item with what it was before a growth, an advancement, a transcendence or a reinforcement.
/// </summary>
public class KQ_ItemResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    [NotContent]
    public KQ_GearItem? a_vItem { get; set; }

    /// <summary>The account's own record.</summary>
    [NotContent]
    public KQ_GearItem? a_vAfterItem { get; set; }

    public enum KQ_TransecendTextType
    {
        cur_maxlv,
        cur_transcount,
        after_maxlv,
        after_transcount,
    }

    /// <summary>
    /// The label that tells a side of the level cap or of the steps; none unless a transcendence is shown.
    /// </summary>
    public Label? GetTransecendText(KQ_TransecendTextType eType)
    {
        if (a_vItem?.a_iTranscendence == a_vAfterItem?.a_iTranscendence)
            return null;

        var vRow = m_vView.m_vSheet.Rows.ElementAtOrDefault((int)eType % 2);
        return eType switch
        {
            KQ_TransecendTextType.after_maxlv => vRow?.m_vAfter,
            KQ_TransecendTextType.after_transcount => vRow?.m_vTexts,
            _ => vRow?.m_vBefore,
        };
    }

    /// <param name="bMixCheck">False shows the item as it is now, without the comparison.</param>
    public void ResetINFO(bool bMixCheck)
    {
        if (a_vItem is not { a_vItemData: not null } vBefore || a_vAfterItem is not { a_vItemData: not null } vAfter)
            return;

        vAfter.UpdateSTATs();
        ResetItemINFO(vBefore, vAfter);
        HideMixResultInfo(bMixCheck);
    }

    /// <param name="bActive">False leaves only the names and the values after.</param>
    public void HideMixResultInfo(bool bActive)
    {
        if (a_vItem != null && a_vAfterItem != null)
            ResetInfoValueSet(bActive ? a_vItem : a_vAfterItem, a_vAfterItem);
    }

    private void ResetItemINFO(KQ_GearItem vBefore, KQ_GearItem vAfter) =>
        m_vView.Fill(
            vBefore.a_iTranscendence != vAfter.a_iTranscendence ? "text_key_smith_transcended"
                : vBefore.a_eGrade != vAfter.a_eGrade ? "text_key_smith_advanced"
                : vBefore.a_iReinforce != vAfter.a_iReinforce ? "text_key_smith_reinforced"
                : "text_key_smith_grown",
            vAfter
        );

    private void ResetInfoValueSet(KQ_GearItem vBefore, KQ_GearItem vAfter)
    {
        var vSheet = m_vView.m_vSheet.Clear();
        if (vBefore.a_iTranscendence != vAfter.a_iTranscendence)
            vSheet.AddTranscendence(vBefore, vAfter);
        else
            vSheet.AddGrade(vBefore, vAfter).AddLevel(vBefore, vAfter);
        vSheet.AddStats(vBefore, vAfter).AddOptions(vBefore, vAfter);
    }
}

/// <summary>Shows the item that a mix has made.</summary>
public class KQ_MixItemResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    public void ResetITEM(KQ_GearItem? vItem, bool isCombine)
    {
        if (vItem == null)
            return;

        m_vView.Fill(isCombine ? "text_key_ui_inven_combine_result" : "text_key_ui_mix_result", vItem);
        UpdateStat(vItem);
        UpdateOptionLabel(vItem);
        KQ_ChatCtrl.CheckShowoff(SHOW_TYPE.Item, SHOW_KIND.Grade, SHOW_ACTION_TYPE.Mix, (int)vItem.a_eGrade, vItem);
        m_vView.Present();
    }

    private void UpdateStat(KQ_GearItem vItem) =>
        m_vView.m_vSheet.AddGrade(vItem, vItem).AddLevel(vItem, vItem).AddStats(vItem, vItem);

    private void UpdateOptionLabel(KQ_GearItem vItem) => m_vView.m_vSheet.AddOptions(vItem, vItem);
}

/// <summary>Shows an item's options after a transfer.</summary>
public class KQ_OptionChangeResultCtrl : KQ_SimpleComp
{
    [Needed]
    public SmithResult m_vView = null!;

    /// <param name="iChangeIndex">The row that was to take the option.</param>
    public void Init(KQ_GearItem? vITEM, int iResult, int iChangeIndex)
    {
        if (vITEM == null)
            return;

        bool bMoved = iResult != OptionTransferResult.Failed;
        var vSheet = bMoved
            ? m_vView.Fill("text_key_ui_option_change_result1", vITEM)
            : m_vView.Fill(
                "text_key_ui_option_change_result0",
                vITEM,
                false,
                Localization.Get("text_key_smith_option_kept")
            );
        int iStats = vSheet.AddStats(vITEM, vITEM).Rows.Count();
        vSheet.AddOptions(vITEM, vITEM).Rows.ElementAtOrDefault(iStats + iChangeIndex)?.m_vMark.SetActive(bMoved);
        m_vView.Present();
    }
}

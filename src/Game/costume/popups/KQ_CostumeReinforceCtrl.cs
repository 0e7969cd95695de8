namespace Orvane.Game;

/// <summary>Popup that levels up a costume. The player can choose to raise it by several levels at once.</summary>
public class KQ_CostumeReinforceCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeReinforcePopupUI;

    [AssetName(typeof(SceneObject))]
    private const string Effect = KQ_Constant.m_strCostumeReinforceEffect;

    /// <summary>Seconds that the effect plays for each new level.</summary>
    private const float SecondsPerLevel = 0.2f;

    /// <summary>The level that the player has chosen.</summary>
    [Needed]
    public Label m_vTargetLevel = null!;

    [Needed]
    public PriceButton m_vReinforceCostValue = null!;

    /// <summary>Button that chooses a lower level.</summary>
    [Needed]
    public Button m_vDownBTN = null!;

    /// <summary>Button that chooses a higher level.</summary>
    [Needed]
    public Button m_vUpBTN = null!;

    [Needed]
    public SceneObject m_vEffectParent = null!;

    private int m_iTargetLevel;

    // Number of levels to raise.
    private int m_iIntervalLevel;

    // A copy of the costume before the last call, for the result.
    private KQ_CostumeItem? m_vBackup;

    /// <param name="vCloseDelegate">
    /// Runs after each level-up and when the player closes the popup. See
    /// <see cref="KQ_UIBase.CloseCostumeReinforceUI"/> for its arguments.
    /// </param>
    public void ResetCTRL(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem vITEM, Callback? vCloseDelegate)
    {
        m_vITEM = vITEM;
        m_vCloseDelegate = vCloseDelegate;
        ChooseNextLevel();
    }

    public void OnTargetLevelDown() => ChooseLevel(m_iTargetLevel - 1);

    public void OnTargetLevelUp() => ChooseLevel(m_iTargetLevel + 1);

    /// <summary>Called by the button. Asks whether to level up the costume.</summary>
    public void AskReinforce() =>
        CostumeScreen.AskPlayer(
            Localization.Get("text_key_ui_ask_do_upgrade_costume"),
            CreateEventDelegate(this, nameof(OnReinforce))
        );

    public void OnExit() => ReportResult(bClose: true, vBefore: null);

    private void ChooseNextLevel() => ChooseLevel(m_vITEM.a_iUpgrade + 1);

    /// <summary>Shows what it costs to reach a level, and how the costume would change.</summary>
    private void ChooseLevel(int iLevel)
    {
        m_iTargetLevel = Math.Min(Math.Max(iLevel, m_vITEM.a_iUpgrade + 1), KQ_CostumeItem.MaxLevel);
        m_iIntervalLevel = m_iTargetLevel - m_vITEM.a_iUpgrade;
        m_vDownBTN.Usable = m_iIntervalLevel > 1;
        m_vUpBTN.Usable = m_iTargetLevel < KQ_CostumeItem.MaxLevel;
        CalcTargetITEM(m_vITEM.a_eGrade, m_iTargetLevel);
        ResetCostumeStatView(m_vITEM, m_vTargetITEM);
        ResetTargetLevelValue();
        ResetReinforceCostValue();
    }

    private void ResetTargetLevelValue() => ResetFormatKEY(m_vTargetLevel, "text_key_ui_format_level", m_iTargetLevel);

    private void ResetReinforceCostValue() =>
        m_vReinforceCostValue.Show((m_vITEM.GradeRow?.a_iCostumeStone ?? 0) * m_iIntervalLevel);

    private void MakeBackup() => m_vBackup = m_vITEM.CopyAt(m_vITEM.a_eGrade, m_vITEM.a_iUpgrade);

    private void OnReinforce()
    {
        MakeBackup();
        var onLevelledUp = CreateEventDelegate(this, nameof(ReinforceResponse));
        CostumeScreen.SendCostumeCall(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_GROW(m_iIntervalLevel, m_vITEM.a_lGUID, onLevelledUp)
        );
    }

    /// <summary>Called when the service has levelled up the costume.</summary>
    private void ReinforceResponse()
    {
        EnableINPUT(false);
        ResetResources();
        Start(AddReinforceEffect());
    }

    /// <summary>Plays an effect for each new level. The level counts up meanwhile.</summary>
    private IEnumerator AddReinforceEffect()
    {
        TweenPlayer? vFlash = null;
        int iOldLevel = m_vBackup!.a_iUpgrade;
        int iNewLevel = iOldLevel + m_iIntervalLevel;
        for (int iLevel = iOldLevel + 1; iLevel <= iNewLevel; iLevel++)
        {
            vFlash = CurrentScreen?.AddItem<TweenPlayer>(Effect, m_vEffectParent);
            vFlash?.PlayForward();
            Sounds.Play("ui_count");
            ResetFormatKEY(m_vHeader.m_vLavel, "text_key_ui_format_val", iLevel);
            yield return Wait.Seconds(SecondsPerLevel);
        }

        while (vFlash.OrNull()?.IsPlaying == true)
            yield return null;

        FinishReinforceEffect();
    }

    private void FinishReinforceEffect()
    {
        EnableINPUT(true);
        ChooseNextLevel();
        var isHighestLevel = m_vITEM.a_iUpgrade >= KQ_CostumeItem.MaxLevel;
        ReportResult(bClose: isHighestLevel, m_vBackup);
    }

    /// <summary>Tells the screen about the result.</summary>
    /// <param name="bClose">True to close the popup.</param>
    /// <param name="vBefore">The costume as it was before, or null if it has not changed.</param>
    private void ReportResult(bool bClose, KQ_CostumeItem? vBefore)
    {
        m_vCloseDelegate?.SetValue(2, bClose);
        m_vCloseDelegate?.SetValue(3, vBefore);
        ExecDelegate(m_vCloseDelegate);
    }
}

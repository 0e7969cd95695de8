namespace Orvane.Game;

/// <summary>Raises a costume by any number of levels in one request.</summary>
public class KQ_CostumeReinforceCtrl : CostumeUpgradeCtrl
{
    [AssetName(typeof(SceneObject))]
    public const string Template = KQ_Constant.m_strCostumeReinforcePopupUI;

    [AssetName(typeof(SceneObject))]
    private const string Effect = KQ_Constant.m_strCostumeReinforceEffect;

    private const float SecondsALevel = 0.2f;

    [Needed]
    public Label m_vTargetLevel = null!;

    [Needed]
    public PriceButton m_vReinforceCostValue = null!;

    [Needed]
    public Button m_vDownBTN = null!,
        m_vUpBTN = null!;

    [Needed]
    public SceneObject m_vEffectParent = null!;

    private int m_iTargetLevel;
    private int m_iIntervalLevel;
    private KQ_CostumeItem? m_vBackup;

    public void ResetCTRL(KQ_CharacterCtrl? vCharCTRL, KQ_CostumeItem vITEM, Callback? vCloseDelegate)
    {
        (m_vITEM, m_vCloseDelegate) = (vITEM, vCloseDelegate);
        Aim(0);
    }

    public void OnTargetLevelDown() => Aim(m_iTargetLevel - 1);

    public void OnTargetLevelUp() => Aim(m_iTargetLevel + 1);

    public void AskReinforce() =>
        CostumeScreen.Confirm(
            Localization.Get("text_key_ui_ask_do_upgrade_costume"),
            CreateEventDelegate(this, nameof(OnReinforce))
        );

    public void OnExit() => Report(true, null);

    private void Aim(int iLevel)
    {
        m_iTargetLevel = Math.Min(Math.Max(iLevel, m_vITEM.a_iUpgrade + 1), KQ_CostumeItem.MaxLevel);
        m_iIntervalLevel = m_iTargetLevel - m_vITEM.a_iUpgrade;
        (m_vDownBTN.Usable, m_vUpBTN.Usable) = (m_iIntervalLevel > 1, m_iTargetLevel < KQ_CostumeItem.MaxLevel);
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
        CostumeScreen.Send(
            CostumeScreen.a_vAccountCtrl.DoAPI_COSTUME_GROW(
                m_iIntervalLevel,
                m_vITEM.a_lGUID,
                CreateEventDelegate(this, nameof(ReinforceResponse))
            )
        );
    }

    private void ReinforceResponse()
    {
        EnableINPUT(false);
        ResetResources();
        Start(AddReinforceEffect());
    }

    private IEnumerator AddReinforceEffect()
    {
        TweenPlayer? vFlash = null;
        for (int i = 1; i <= m_iIntervalLevel; i++)
        {
            vFlash = CurrentScreen?.AddItem<TweenPlayer>(Effect, m_vEffectParent);
            vFlash?.PlayForward();
            Sounds.Play("ui_count");
            ResetFormatKEY(m_vHeader.m_vLavel, "text_key_ui_format_val", m_vBackup!.a_iUpgrade + i);
            yield return Wait.Seconds(SecondsALevel);
        }

        while (vFlash.OrNull()?.IsPlaying == true)
            yield return null;

        FinishReinforceEffect();
    }

    private void FinishReinforceEffect()
    {
        EnableINPUT(true);
        Aim(0);
        Report(m_vITEM.a_iUpgrade >= KQ_CostumeItem.MaxLevel, m_vBackup);
    }

    private void Report(bool bClose, KQ_CostumeItem? vBefore)
    {
        m_vCloseDelegate?.SetValue(2, bClose);
        m_vCloseDelegate?.SetValue(3, vBefore);
        ExecDelegate(m_vCloseDelegate);
    }
}

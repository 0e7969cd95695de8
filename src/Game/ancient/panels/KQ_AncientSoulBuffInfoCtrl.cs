namespace Orvane.Game;

/// <summary>Tells what the applied set's soul would give, and calls it.</summary>
public class KQ_AncientSoulBuffInfoCtrl : KQ_SimpleComp
{
    [Needed]
    public Label m_vName = null!,
        m_vCount = null!,
        m_vExplain = null!,
        m_vTimes = null!;

    public void ResetCTRL()
    {
        if (Account.GetCharacterDB() is not { a_vAncientForce: { } vForce } vCharacter)
            return;

        ResetName(vForce);
        ResetExplain(vCharacter);
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, (int)KQ_BuffID.AncientSoul) is { } vBuff)
            ResetFormatKEY(m_vTimes, "text_key_ancient_soul_times", vBuff.a_iDuration / 60, vBuff.a_fCoolTime / 60);
    }

    public void OnAncientSoulBuff() => CurrentScreen?.StartWithInputLocked(AncientSoulBuff());

    public virtual IEnumerator AncientSoulBuff()
    {
        yield return Account.DoAPI_SAVE_BUFFS((int)KQ_BuffID.AncientSoul, null);
        if (KQ_AncientForceUI.IsSoulBuffTime())
            KQ_AncientForceUI.Current?.OnBuffEffect();

        CurrentScreen?.DestroyUI(Owner);
    }

    private void ResetName(KQ_AncientForce vForce) =>
        ResetFormatKEY(
            m_vName,
            "text_key_ui_current_ancient_soui",
            new LocalizedText(KQ_ItemGroupData.GetItemGroupData(vForce.a_iSetGroupID)?.a_strNameSetKey ?? "")
        );

    private void ResetExplain(KQ_CharacterDB vCharacter)
    {
        float fRatio = MathF.Round(vCharacter.GetAncientSoulBuffRatio(), 2);
        ResetFormatKEY(m_vCount, "text_key_ui_format_val_rate", fRatio);
        ResetFormatKEY(
            m_vExplain,
            "text_key_ancient_soul_info_explain",
            vCharacter.GetAncientApplyingProgress(0, 0),
            fRatio
        );
    }
}

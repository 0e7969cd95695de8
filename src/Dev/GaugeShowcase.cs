/*
 * Sets up two characters, their gauges, the numbers and the buttons on the first frame, then lets
 * callers move them. Every change of life goes through MoveTo, called by the first frame,
 * ChangeSides and the button callbacks, so the gauges and the opponent's HP keep one share.
 * PlayNumbers is a coroutine that runs apart from this.
 */
namespace Orvane.Dev;

/// <summary>The developers' scene "dev_gauges": a made-up fight that moves every kind of gauge and number.</summary>
public sealed class GaugeShowcase : KQ_PlayUI
{
    private const int FullLife = 52000;
    private const int Rounds = 4;
    private const long OpponentEXP = 400_000;

    /// <summary>The gauges that are moved.</summary>
    [Needed] public KQ_GaugeCtrl[] m_vGauges = [];

    /// <summary>Their captions: text keys or plain names.</summary>
    public string[] m_vCaptions = [];

    /// <summary>Follows the opponent.</summary>
    [Needed] public KQ_RealTimeGaugeCtrl m_vOpponentGauge = null!;

    /// <summary>The sprite numbers.</summary>
    [Needed] public KQ_NumberCtrl[] m_vNumbers = [];

    /// <summary>What they show.</summary>
    public int[] m_vAmounts = [];

    /// <summary>Four buttons: a caption alone, with an icon, with a price, with a price and the effect.</summary>
    [Needed] public KQ_IconButtonCtrl[] m_vButtons = [];

    /// <summary>The icon's template.</summary>
    [Needed] public SceneObject m_vIconSet = null!;

    private KQ_CharacterCtrl? m_vOpponent;

    /// <summary>
    /// The share runs from 0 for empty to 1 for full: 0.7 shows as 36,400 of 52,000.
    /// </summary>
    public void MoveTo(float fShare)
    {
        foreach (var vGauge in m_vGauges)
        {
            vGauge.ResetValue(fShare);
            vGauge.ResetValueUI((int)MathF.Round(FullLife * fShare), FullLife);
        }

        // The cast cuts off the fraction, so with a maximum of 999 a share of 0.5 leaves 499 HP.
        if (m_vOpponent.Exists())
            m_vOpponent.a_iHP = (int)(m_vOpponent.a_iMaxHP * fShare);
    }

    public void ChangeSides()
    {
        // Flips the lowest bit, so team 0 becomes 1 and team 1 becomes 0.
        m_vMainChar.OrNone()?.a_vTeam ^= 1;
        foreach (var vGauge in m_vGauges)
            vGauge.InitGauge(vGauge);

        // Applies the share that the first gauge holds after InitGauge to all of them, so the
        // array must not be empty.
        MoveTo(m_vGauges[0].a_fValue);
    }

    public IEnumerator PlayNumbers()
    {
        // With 3 numbers this takes 12 steps, four passes in order, about 1.8 seconds. An empty
        // array skips the loop, so the remainder never divides by zero.
        for (var i = 0; i < Rounds * m_vNumbers.Length; i++)
        {
            m_vNumbers[i % m_vNumbers.Length].a_vTweenGroup.OrNone()?.PlayForward();
            yield return Wait.Seconds(0.15f);
        }
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        SampleGame.Begin();
        m_vMainChar = AddCharacter(KQ_ClassType.burster, "Aldric");
        m_vOpponent = AddCharacter(KQ_ClassType.saber, "Kestrel");
        m_vOpponentGauge.ResetTargetINFO(m_vOpponent);
        // Zip stops at the shorter array, so a gauge without a caption keeps the name it has.
        foreach (var (vGauge, strCaption) in m_vGauges.Zip(m_vCaptions))
            vGauge.ResetNameKEY(strCaption);

        foreach (var (vNumber, iAmount) in m_vNumbers.Zip(m_vAmounts))
        {
            vNumber.a_bEnabled = true;
            vNumber.Reset(iAmount);
        }

        FillButtons();
        MoveTo(0.7f);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        foreach (var vNumber in m_vNumbers)
            vNumber.UpdateColor();
    }

    private static KQ_CharacterCtrl AddCharacter(KQ_ClassType eClass, string strNickName)
    {
        var vRecord = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(KQ_ClassData.GetClassData(eClass));
        vRecord.a_lEXP = OpponentEXP;
        vRecord.UpdateSTATs();
        var vUnit = new SceneObject(strNickName).Add(new KQ_CharacterCtrl { m_eUnitTYPE = KQ_UnitType.Char, a_strNickName = strNickName });
        vUnit.ResetDB(vRecord, null, default, default, default, KQ_AnimatableUnit.m_iAnimCancel, 1);
        vUnit.RegUNIT(0);
        return vUnit;
    }

    private void FillButtons()
    {
        // The callbacks refer to MoveTo by name and carry a float, so a change to its parameters
        // must be matched here.
        Callback?[] vGiveUp = [CreateEventDelegate(this, nameof(MoveTo), 0f)];
        Callback?[] vHeal = [CreateEventDelegate(this, nameof(MoveTo), 1f)];
        m_vButtons[0].InitBUTTON(m_vIconSet, IMAGE_TYPE.NONE, "text_key_ui_quit", "", false, vGiveUp);
        m_vButtons[1].InitBUTTON(m_vIconSet, IMAGE_TYPE.hp_potion, "text_key_resource_potion", "", false, vHeal);
        m_vButtons[2].InitBUTTON(m_vIconSet, IMAGE_TYPE.gold_icon, "text_key_ui_popup_retry", "12,000", false, vHeal);
        m_vButtons[3].InitBUTTON(m_vIconSet, IMAGE_TYPE.odin_icon, "text_key_ui_continue", "20", true, vHeal);
    }
}

namespace Orvane.Game;

/// <summary>
/// A popup that shows how a value has changed, such as the hero's power: the number counts from the old to the new
/// value, between its name and the difference.
/// </summary>
public class KQ_DirectValueCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string WealthKey = "text_key_ui_format_wealth";

    [TextKey]
    private const string RiseKey = "text_key_ui_format_up_value";

    [TextKey]
    private const string FallKey = "text_key_ui_format_down_value";

    /// <summary>
    /// Who has opened the popup. For <see cref="KQ_DirectShowType.Reinforce_Direct"/>, closing it switches the input on
    /// again.
    /// </summary>
    public KQ_DirectShowType m_eDirectType = KQ_DirectShowType.count;

    /// <summary>The distance between the value and the texts beside it.</summary>
    public float m_fDistance;

    /// <summary>The length of its countdown is how long the number counts.</summary>
    public KQ_TimerCtrl? m_vTimerCtrl;

    /// <summary>[0] the colour of a higher value, [1] the colour of a lower one.</summary>
    public Colour[]? m_vUpArrowColor;

    /// <summary>The name of the value.</summary>
    public LocalizedLabel? m_vNameLocalize;

    /// <summary>
    /// The value. The texts beside it are as far from its centre as it is wide. That fits, because the layout draws it
    /// at twice its size.
    /// </summary>
    public Label? m_vCurrentValueLabel;

    /// <summary>The difference between the old and the new value.</summary>
    public Label? m_vChangeValueLabel;

    /// <summary>The arrow beside the difference. The picture points up, and is turned if the value is lower.</summary>
    public Sprite? m_vArrow;

    /// <summary>The callbacks that run when the values are shown.</summary>
    public KQ_DirectDelegate m_vStartDelegate = new();

    /// <summary>The callbacks of <see cref="OnEndDelegate"/>, which the layout calls at the end.</summary>
    public KQ_DirectDelegate m_vEndDelegate = new();

    private Coroutine? m_vCounting;

    public KQ_DirectShowType a_eDirectType
    {
        set => m_eDirectType = value;
    }

    public Label? a_vCurrentValueLabel => m_vCurrentValueLabel;

    public virtual Colour GetColor(KQ_UserUpDownColorType eType) =>
        (uint)eType < m_vUpArrowColor?.Length ? m_vUpArrowColor[(int)eType] : Colour.White;

    /// <summary>Shows a change, and keeps the texts beside the value.</summary>
    public void ResetValues(KQ_DirectValueData? vData)
    {
        if (vData != null)
        {
            ShowChange(vData);
            Start(OnRealTimeResetPosition());
            m_vStartDelegate.ExecDelegates();
        }
    }

    /// <summary>
    /// Shows a change in the training of mercenaries. There, the texts stay where the layout places them.
    /// </summary>
    public void ResetMiniGameValues(KQ_DirectValueData? vData)
    {
        if (vData != null)
        {
            m_vNameLocalize.OrNull()?.Key = vData.a_strKey;
            ShowChange(vData);
            m_vStartDelegate.ExecDelegates();
        }
    }

    public void SetStartMiniGameValue(long lValue) => ResetWealth(m_vCurrentValueLabel, lValue);

    public void OnEndDelegate() => m_vEndDelegate.ExecDelegates();

    /// <summary>
    /// Keeps the name and the difference beside the value, whose width changes while it counts. The caller starts this
    /// coroutine.
    /// </summary>
    public IEnumerator OnRealTimeResetPosition()
    {
        while (m_vCurrentValueLabel.Exists())
        {
            var fReach = m_vCurrentValueLabel.Width + m_fDistance;
            m_vNameLocalize.OrNull()?.Owner.LocalPosition = new Vector3(m_vCurrentValueLabel.FontSize - fReach, 0, 0);
            m_vChangeValueLabel.OrNull()?.Owner.LocalPosition = new Vector3(fReach, 0, 0);
            yield return null;
        }
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_eDirectType == KQ_DirectShowType.Reinforce_Direct)
            CurrentScreen?.OnEnableUICamera();
    }

    /// <summary>Shows the difference, and lets the value count from the old to the new one.</summary>
    private void ShowChange(KQ_DirectValueData vData)
    {
        ResetLocalizeKEY(m_vNameLocalize, vData.a_strKey);
        ShowDifference(vData.a_lAfterValue - vData.a_lBeforeValue);

        // The value may still be counting after an earlier change.
        m_vCounting?.Stop();
        var fSeconds = m_vTimerCtrl.OrNull()?.a_vTimer.a_fTime ?? 0;
        if (fSeconds <= 0)
        {
            m_vCurrentValueLabel.OrNull()?.SetNumbers(WealthKey, vData.a_lAfterValue);
        }
        else if (CurrentScreen is { } vScreen)
        {
            m_vCounting = Start(
                vScreen.OnRealtimeChangeLabelValue(
                    m_vCurrentValueLabel,
                    WealthKey,
                    vData.a_lBeforeValue,
                    vData.a_lAfterValue,
                    fSeconds
                )
            );
        }
    }

    /// <summary>Shows the difference with an arrow and the colour for a higher or a lower value.</summary>
    private void ShowDifference(long lChange)
    {
        var strKEY = WealthKey;
        var vColour = Colour.White;
        if (lChange > 0)
        {
            strKEY = RiseKey;
            vColour = GetColor(KQ_UserUpDownColorType.up);
        }
        else if (lChange < 0)
        {
            strKEY = FallKey;
            vColour = GetColor(KQ_UserUpDownColorType.down);
        }

        m_vChangeValueLabel.OrNull()?.SetNumbers(strKEY, Math.Abs(lChange));
        m_vChangeValueLabel.OrNull()?.Colour = vColour;
        if (m_vArrow.Exists())
        {
            m_vArrow.Owner.SetActive(lChange != 0);
            m_vArrow.Colour = vColour;
            m_vArrow.Owner.LocalEuler = new Vector3(0, 0, lChange < 0 ? 180 : 0);
        }
    }
}

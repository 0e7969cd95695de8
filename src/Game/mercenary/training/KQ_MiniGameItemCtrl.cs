namespace Orvane.Game;

/// <summary>
/// One lane of the training: its goal, the target that comes and goes there, and the marks that a touch leaves.
/// </summary>
public class KQ_MiniGameItemCtrl : KQ_SimpleComp
{
    public const float m_fMiniGameGoal = 1;

    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strTouchComboIconKEY = ["Btn_good_position", "Btn_excellent_position"];

    /// <summary>Picture and ring; shown while the lane is busy.</summary>
    [Needed]
    public SceneObject m_vTarget = null!;

    [Needed]
    public KQ_IconCtrl m_vIconCtrl = null!;

    [Needed]
    public Sprite m_vFallFlange = null!;

    [Needed]
    public TintTween m_vItemFlangeColor = null!;

    [Needed]
    public ScaleTween m_vItemFlangeScale = null!;

    /// <summary>Of the ring: a bonus, what must not be touched, any other target.</summary>
    [Needed]
    public Colour[] m_vItemColor = [];

    /// <summary>For every sprite of the picture. Without one they keep their colours.</summary>
    public Material? m_vMaterialGray;

    /// <summary>By <see cref="SoundType"/>.</summary>
    public SoundSource?[]? m_vSounds;

    [Needed]
    public Button m_vButton = null!;
    public Keycap? m_vKeycap;

    /// <summary>Each of these marks has tweens that bring it and take it away.</summary>
    [Needed]
    public Sprite m_vResultICON = null!,
        m_vTouchComboICON = null!,
        m_vTouchPoint = null!;

    [Needed]
    public Label m_vChangeValue = null!;

    [Needed]
    public Sprite m_vArrow = null!;

    /// <summary>Of a rise and of a fall.</summary>
    [Needed]
    public Colour[] m_vArrowColor = [];

    private KQ_MiniGameCtrl? m_vMiniGameCtrl;

    public enum SoundType
    {
        normal_hit,
        normal_critical,
        normal_bonus_miss,
        empty_hit,
        bonus_hit,
        bonus_critical,
        count,
    }

    public int a_iIndex { get; private set; }

    public KQ_MiniGameIconData? a_vIconData { get; private set; }

    public Vector3 a_vTargetScale => m_vFallFlange.Owner.LocalScale;

    public bool a_bShown => m_vTarget.Active;

    public static int ResetIconIndex(List<KQ_MiniGameIconData> vDATAs) =>
        KQ_MiniGameCtrl.Draw(vDATAs.ConvertAll(vRow => vRow.a_fRate));

    public void InitCTRL(KQ_MiniGameCtrl vOwner, int iIndex)
    {
        (m_vMiniGameCtrl, a_iIndex, m_vButton.Shortcut) = (vOwner, iIndex, Key.Digit1 + iIndex);
        m_vKeycap.OrNull()?.Sign = $"{m_vButton.Shortcut}";
        foreach (var vSprite in m_vIconCtrl.a_vIconOBJs ?? [])
            vSprite.OrNull()?.Material = m_vMaterialGray;
    }

    public void ResetCTRL(List<KQ_MiniGameIconData> vDATAs)
    {
        if (vDATAs.Count == 0)
            return;

        a_vIconData = vDATAs[ResetIconIndex(vDATAs)];
        m_vTarget.SetActive(true);
        m_vIconCtrl.SetMiniGameImage(a_vIconData.a_eMiniGameIconType);
        ResetIconTween(a_vIconData);
    }

    public void ResetIconTween(KQ_MiniGameIconData vRow)
    {
        var fDuration = vRow.a_fSpeed - vRow.a_fSpeed * (m_vMiniGameCtrl.OrNull()?.a_vCurrentSpeedRate ?? 0);
        var fDelay = KQ_MiniGameCtrl.DrawTime(vRow);
        m_vItemFlangeColor.To = m_vItemColor[Math.Min((int)vRow.a_eIconType, m_vItemColor.Length - 1)];
        m_vItemFlangeColor.From = m_vItemFlangeColor.To with { A = m_vItemFlangeColor.From.A };
        foreach (var vTween in (Tween[])[m_vItemFlangeColor, m_vItemFlangeScale])
        {
            (vTween.Duration, vTween.Delay) = (fDuration, fDelay);
            vTween.Restart();
        }
    }

    /// <summary>Stops the ring, and gives its distance from the goal.</summary>
    public float TouchResult()
    {
        OnStop();
        return MathF.Abs(m_fMiniGameGoal - a_vTargetScale.X);
    }

    public void OnStop() => m_vItemFlangeColor.Enabled = m_vItemFlangeScale.Enabled = false;

    public void OnGo() => m_vItemFlangeColor.Enabled = m_vItemFlangeScale.Enabled = a_bShown;

    public void Hide() => m_vTarget.SetActive(false);

    /// <summary>The ring has run out.</summary>
    public void DoMiss() => m_vMiniGameCtrl.OrNull()?.TimeOver(a_iIndex);

    public void DoTouchItem() => m_vMiniGameCtrl.OrNull()?.TouchCheck(a_iIndex);

    public void OnSound(KQ_HitType eHit)
    {
        var eSound = (a_vIconData?.a_eIconType, eHit) switch
        {
            (KQ_ItemIconType.Empty, _) => SoundType.empty_hit,
            (_, KQ_HitType.miss) => SoundType.normal_bonus_miss,
            (KQ_ItemIconType.bonus, KQ_HitType.hit) => SoundType.bonus_hit,
            (KQ_ItemIconType.bonus, KQ_HitType.critical) => SoundType.bonus_critical,
            (_, KQ_HitType.hit) => SoundType.normal_hit,
            (_, KQ_HitType.critical) => SoundType.normal_critical,
            _ => SoundType.count,
        };
        m_vSounds.At((int)eSound).OrNull()?.Play();
    }

    public void ResetResultICON(string strSprite)
    {
        m_vResultICON.SpriteName = strSprite;
        Replay(m_vResultICON);
    }

    public void ShowTouch(KQ_HitType eHit)
    {
        m_vTouchComboICON.SpriteName = m_strTouchComboIconKEY[eHit == KQ_HitType.hit ? 0 : 1];
        Replay(m_vTouchComboICON);
    }

    /// <summary>Leaves the ring as it was touched, to show by how much it was off.</summary>
    public void ShowMissedRing()
    {
        m_vTouchPoint.Owner.LocalScale = a_vTargetScale;
        Replay(m_vTouchPoint);
    }

    public void ResetChangevalue(int iChange, bool bIncrease)
    {
        m_vChangeValue.SetNumbers(
            bIncrease ? "text_key_ui_format_up_value" : "text_key_ui_format_down_value",
            Math.Abs(iChange)
        );
        m_vChangeValue.Colour = m_vArrow.Colour = m_vArrowColor[bIncrease ? 0 : 1];
        m_vArrow.Owner.LocalEuler = new Vector3(0, 0, bIncrease ? 0 : 180);
        Replay(m_vChangeValue);
    }

    private static void Replay(Widget vMark) => vMark.Owner.Get<TweenPlayer>().OrNull()?.PlayForward();
}

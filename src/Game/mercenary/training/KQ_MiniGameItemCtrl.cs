namespace Orvane.Game;

/// <summary>
/// A lane of the training: the goal, the target with its growing ring, and the marks that appear after a touch.
/// </summary>
public class KQ_MiniGameItemCtrl : KQ_SimpleComp
{
    /// <summary>Size of the goal. A perfect touch stops the ring at this size.</summary>
    public const float m_fMiniGameGoal = 1;

    /// <summary>Marks after a touch: [0] hit, [1] critical hit.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly string[] m_strTouchComboIconKEY = ["Btn_good_position", "Btn_excellent_position"];

    /// <summary>The target: its picture and ring. Shown unless the lane is empty.</summary>
    [Needed]
    public SceneObject m_vTarget = null!;

    [Needed]
    public KQ_IconCtrl m_vIconCtrl = null!;

    /// <summary>The ring.</summary>
    [Needed]
    public Sprite m_vFallFlange = null!;

    [Needed]
    public TintTween m_vItemFlangeColor = null!;

    [Needed]
    public ScaleTween m_vItemFlangeScale = null!;

    /// <summary>Colours of the ring: [0] bonus, [1] decoy that must not be touched, [2] any other target.</summary>
    [Needed]
    public Colour[] m_vItemColor = [];

    /// <summary>Material for the target's picture. Without one, the picture keeps its colours.</summary>
    public Material? m_vMaterialGray;

    /// <summary>Sounds, by <see cref="SoundType"/>.</summary>
    public SoundSource?[]? m_vSounds;

    [Needed]
    public Button m_vButton = null!;
    public Keycap? m_vKeycap;

    /// <summary>Marks that appear and disappear again after a touch.</summary>
    [Needed]
    public Sprite m_vResultICON = null!,
        m_vTouchComboICON = null!,
        m_vTouchPoint = null!;

    [Needed]
    public Label m_vChangeValue = null!;

    [Needed]
    public Sprite m_vArrow = null!;

    /// <summary>Colours of the change of the score: [0] more points, [1] fewer points.</summary>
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

    /// <summary>Current size of the ring.</summary>
    public Vector3 a_vTargetScale => m_vFallFlange.Owner.LocalScale;

    public bool a_bShown => m_vTarget.Active;

    /// <summary>Draws one of the targets by their weights, and returns its index.</summary>
    public static int ResetIconIndex(List<KQ_MiniGameIconData> vDATAs) =>
        KQ_MiniGameCtrl.DrawIndex(vDATAs.ConvertAll(vRow => vRow.a_fRate));

    /// <summary>Sets up the lane, with the number key that touches it.</summary>
    public void InitCTRL(KQ_MiniGameCtrl vOwner, int iIndex)
    {
        m_vMiniGameCtrl = vOwner;
        a_iIndex = iIndex;
        m_vButton.Shortcut = Key.Digit1 + iIndex;
        m_vKeycap.OrNull()?.Sign = $"{m_vButton.Shortcut}";
        foreach (var vSprite in m_vIconCtrl.a_vIconOBJs ?? [])
            vSprite.OrNull()?.Material = m_vMaterialGray;
    }

    /// <summary>Lets one of the targets appear in the lane.</summary>
    public void ResetCTRL(List<KQ_MiniGameIconData> vDATAs)
    {
        if (vDATAs.Count == 0)
            return;

        a_vIconData = vDATAs[ResetIconIndex(vDATAs)];
        m_vTarget.SetActive(true);
        m_vIconCtrl.SetMiniGameImage(a_vIconData.a_eMiniGameIconType);
        ResetIconTween(a_vIconData);
    }

    /// <summary>Starts the ring of a target. It grows faster in the harder grades.</summary>
    public void ResetIconTween(KQ_MiniGameIconData vRow)
    {
        float fSpeedRate = m_vMiniGameCtrl.OrNull()?.a_vCurrentSpeedRate ?? 0;

        // In spite of its name, the value in the table is a time.
        float fDuration = vRow.a_fSpeed - vRow.a_fSpeed * fSpeedRate;
        float fDelay = KQ_MiniGameCtrl.RandomSeconds(vRow);

        // The ring fades in with the colour of the target's kind. Only the transparency changes.
        int iColour = Math.Min((int)vRow.a_eIconType, m_vItemColor.Length - 1);
        m_vItemFlangeColor.To = m_vItemColor[iColour];
        m_vItemFlangeColor.From = m_vItemFlangeColor.To with { A = m_vItemFlangeColor.From.A };

        Tween[] vRingTweens = [m_vItemFlangeColor, m_vItemFlangeScale];
        foreach (var vTween in vRingTweens)
        {
            vTween.Duration = fDuration;
            vTween.Delay = fDelay;
            vTween.Restart();
        }
    }

    /// <summary>Stops the ring and returns how far its size is from the goal.</summary>
    public float TouchResult()
    {
        OnStop();
        return MathF.Abs(m_fMiniGameGoal - a_vTargetScale.X);
    }

    /// <summary>Stops the ring at its current size.</summary>
    public void OnStop()
    {
        m_vItemFlangeColor.Enabled = false;
        m_vItemFlangeScale.Enabled = false;
    }

    /// <summary>Lets the ring grow again, if the lane has a target.</summary>
    public void OnGo()
    {
        m_vItemFlangeColor.Enabled = a_bShown;
        m_vItemFlangeScale.Enabled = a_bShown;
    }

    public void Hide() => m_vTarget.SetActive(false);

    /// <summary>Called when the ring has reached its full size without a touch.</summary>
    public void DoMiss() => m_vMiniGameCtrl.OrNull()?.TimeOver(a_iIndex);

    public void DoTouchItem() => m_vMiniGameCtrl.OrNull()?.TouchCheck(a_iIndex);

    /// <summary>Plays the sound for a touch on the lane's target.</summary>
    public void OnSound(KQ_HitType eHit)
    {
        const SoundType NoSound = SoundType.count;
        var eSound = (a_vIconData?.a_eIconType, eHit) switch
        {
            (KQ_ItemIconType.Empty, _) => SoundType.empty_hit,
            (_, KQ_HitType.miss) => SoundType.normal_bonus_miss,
            (KQ_ItemIconType.bonus, KQ_HitType.hit) => SoundType.bonus_hit,
            (KQ_ItemIconType.bonus, KQ_HitType.critical) => SoundType.bonus_critical,
            (_, KQ_HitType.hit) => SoundType.normal_hit,
            (_, KQ_HitType.critical) => SoundType.normal_critical,
            _ => NoSound,
        };
        m_vSounds.At((int)eSound).OrNull()?.Play();
    }

    public void ResetResultICON(string strSprite)
    {
        m_vResultICON.SpriteName = strSprite;
        Replay(m_vResultICON);
    }

    /// <summary>Shows the mark of a hit or critical hit.</summary>
    public void ShowTouch(KQ_HitType eHit)
    {
        m_vTouchComboICON.SpriteName = m_strTouchComboIconKEY[eHit == KQ_HitType.hit ? 0 : 1];
        Replay(m_vTouchComboICON);
    }

    /// <summary>
    /// Shows the ring in the size at which the player touched it, so that they see how far off it was.
    /// </summary>
    public void ShowMissedRing()
    {
        m_vTouchPoint.Owner.LocalScale = a_vTargetScale;
        Replay(m_vTouchPoint);
    }

    /// <summary>Shows by how much the score has changed.</summary>
    public void ResetChangevalue(int iChange, bool bIncrease)
    {
        m_vChangeValue.SetNumbers(
            bIncrease ? "text_key_ui_format_up_value" : "text_key_ui_format_down_value",
            Math.Abs(iChange)
        );
        var vColour = m_vArrowColor[bIncrease ? 0 : 1];
        m_vChangeValue.Colour = vColour;
        m_vArrow.Colour = vColour;
        m_vArrow.Owner.LocalEuler = new Vector3(0, 0, bIncrease ? 0 : 180);
        Replay(m_vChangeValue);
    }

    private static void Replay(Widget vMark) => vMark.Owner.Get<TweenPlayer>().OrNull()?.PlayForward();
}

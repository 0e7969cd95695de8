namespace Orvane.Game;

// The three heroes on the character screen. Each has a seat and a place at the front. The selected hero stands at the
// front. When the player selects another hero, the old one walks back and sits down, and then the new one walks to the
// front.
public partial class KQ_CharacterUI
{
    private const float ShortestWalkSeconds = 0.001f;

    /// <summary>Passes drags on the touch area of each seat to this screen.</summary>
    public DragForwarder[] m_vUIForwardEventSet = [];

    /// <summary>Touch area of each seat.</summary>
    public Widget[] m_vColliderSet = [];

    /// <summary>Places where the heroes sit.</summary>
    [Needed]
    public SceneObject[] m_vCharSLOTs = [];

    /// <summary>Place at the front for the hero of each seat.</summary>
    public SceneObject?[]? m_vEnterPOSs;

    /// <summary>Seconds that the hero of each seat walks to the front.</summary>
    public float[]? m_vEnterTIMEs;

    /// <summary>Seconds that the hero of each seat walks back.</summary>
    public float[]? m_vExitTIMEs;

    /// <summary>Animations of the selected hero. One is chosen at random.</summary>
    public int[]? m_vMainBlends;

    /// <summary>Animations of the sitting heroes. One is chosen at random.</summary>
    public int[]? m_vSitBlends;

    /// <summary>Seconds after which the selected hero may play an animation.</summary>
    public float m_fMainActionInterval = 1;

    /// <summary>Seconds after which one of the sitting heroes may play an animation.</summary>
    public float m_fSitActionInterval = 1;

    /// <summary>
    /// Seconds between the moment when one hero sits down and the moment when the next one stands up. Must be more than
    /// 0, because the next hero stands up when this time has passed.
    /// </summary>
    public float m_fCamSpeed = 0.3f;

    /// <summary>Probability in percent that the selected hero plays an animation after an interval.</summary>
    public int m_iMainActionRate;

    /// <summary>Probability in percent that a sitting hero plays an animation after an interval.</summary>
    public int m_iSitActionRate;

    // Seconds until the next animation, or until the hero has arrived.
    private float m_fMainActionTime;
    private float m_fSitActionTime;
    private float m_fEnterTime;
    private float m_fExitTime;
    private float m_fCamTime;

    /// <summary>True from the moment when the player selects a hero until that hero stands at the front.</summary>
    private bool m_bChanging;

    public float a_fEnterTIME => m_vEnterTIMEs?.ElementAtOrDefault(m_btSlotIndex) ?? 0;

    public float a_fExitTIME => m_vExitTIMEs?.ElementAtOrDefault(m_btSlotIndex) ?? 0;

    public SceneObject? a_vEnterPOS => m_vEnterPOSs?.ElementAtOrDefault(m_btSlotIndex).OrNull();

    /// <summary>Selects the hero whose seat the player has clicked.</summary>
    public void OnClick(SceneObject? vTouched)
    {
        if (m_bChanging || m_bBusy)
            return;

        var iSeat = Array.IndexOf(m_vCharSLOTs, vTouched);
        if (iSeat >= 0 && iSeat != m_btSlotIndex)
            ExitCHAR((byte)iSeat);
    }

    /// <summary>Selects another hero. The first seat follows after the last one.</summary>
    /// <param name="iSeats">Number of seats to the right. Negative for seats to the left.</param>
    public void ChooseNeighbour(int iSeats)
    {
        var iSeat = (m_btSlotIndex + SlotCount + iSeats) % SlotCount;
        OnClick(m_vCharSLOTs[iSeat]);
    }

    /// <summary>Turns the selected hero.</summary>
    public void OnDrag(Vector2 vDelta)
    {
        if (a_vCHAR?.Owner is { } vFigure)
            vFigure.Rotation *= Rotations.FromEuler(new Vector3(0, -vDelta.X, 0));
    }

    public virtual void InitCamera3D() => m_v3DCameraHandle.OrNull()?.SetActive(true);

    /// <summary>
    /// Creates the figures of the three heroes in their seats, and lets the selected one walk to the front.
    /// </summary>
    public virtual void InitCHARs()
    {
        for (byte btSeat = 0; btSeat < SlotCount; btSeat++)
        {
            var vHero = a_vAccountCtrl.GetCharacterDB(SlotToChar(btSeat));
            InitAncientSet(btSeat, vHero);
            m_vCHARs[btSeat] = CreateSittingHero(vHero, m_vCharSLOTs[btSeat]);
        }

        EnterCHAR();
    }

    public virtual void ResetCharPOS(KQ_CharacterCtrl? vUnit, SceneObject? vPlace)
    {
        if (!vUnit.Exists() || !vPlace.Exists())
            return;

        vUnit.Owner.Rotation = vPlace.Rotation;
        vUnit.Owner.Position = vPlace.Position;
    }

    /// <summary>Lets the hero that the player has selected walk from the seat to the front.</summary>
    public virtual void EnterCHAR()
    {
        var vUnit = a_vCHAR;
        var hasBegunToWalk =
            vUnit.Exists() && vUnit.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIEnter, KQ_AnimatableUnit.m_iBlendNone);

        // Without the animation, the hero is in front at once.
        if (!hasBegunToWalk)
        {
            OnEnterCHAR();
            return;
        }

        if (a_vEnterPOS is { } vFront)
            vUnit!.LookAt(vFront.Position);

        // MoveCHAR counts m_fEnterTime down.
        m_fEnterTime = a_fEnterTIME;
        m_fExitTime = 0;
        Start(MoveCHAR(vUnit, vStart: vUnit!.Owner.Parent, vEnd: a_vEnterPOS, fTotal: m_fEnterTime, bEnter: true));
    }

    /// <summary>
    /// Selects the hero of another seat. The old one begins to walk back. When that hero sits, UpdateCamera lets the
    /// new one stand up.
    /// </summary>
    public virtual void ExitCHAR(byte btNewSlot)
    {
        SendSelectedHeroBack();
        m_btSlotIndex = btNewSlot;
        m_bChanging = true;

        // Only the selected hero can be turned.
        InActiveDrag();
        EnableINPUT(false);
    }

    /// <summary>Lets the selected hero walk back to the seat.</summary>
    private void SendSelectedHeroBack()
    {
        var vUnit = a_vCHAR;
        var hasBegunToWalk =
            vUnit.Exists() && vUnit.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIExit, KQ_AnimatableUnit.m_iBlendNone);

        // Without the animation, the hero sits at once.
        if (!hasBegunToWalk)
        {
            OnExitCHAR(vUnit);
            return;
        }

        var vSeat = m_vCharSLOTs[m_btSlotIndex];
        vUnit!.LookAt(vSeat.Position);

        // MoveCHAR counts m_fExitTime down.
        m_fExitTime = a_fExitTIME;
        m_fEnterTime = 0;
        Start(MoveCHAR(vUnit, vStart: a_vEnterPOS, vEnd: vSeat, fTotal: m_fExitTime, bEnter: false));
    }

    /// <summary>
    /// Moves a hero from one place to another while the walking animation plays. The animation calls
    /// <see cref="OnEnterCHAR"/> or <see cref="OnExitCHAR"/> when it ends, which also ends the movement.
    /// </summary>
    /// <param name="fTotal">Seconds that the hero walks.</param>
    /// <param name="bEnter">True for the way to the front, false for the way back.</param>
    public virtual IEnumerator MoveCHAR(
        KQ_CharacterCtrl? vUnit,
        SceneObject? vStart,
        SceneObject? vEnd,
        float fTotal,
        bool bEnter
    )
    {
        if (!vUnit.Exists() || !vStart.Exists() || !vEnd.Exists() || fTotal <= ShortestWalkSeconds)
            yield break;

        var vStartPosition = vStart.Position;
        var vEndPosition = vEnd.Position;
        var fLeft = fTotal;
        while (fLeft > 0 && vUnit.Exists())
        {
            if (bEnter)
            {
                m_fEnterTime = CalcMoveTIME(m_fEnterTime);
                fLeft = m_fEnterTime;
            }
            else
            {
                m_fExitTime = CalcMoveTIME(m_fExitTime);
                fLeft = m_fExitTime;
            }

            vUnit.Owner.Position = Vector3.Lerp(vEndPosition, vStartPosition, fLeft / fTotal);
            yield return null;
        }
    }

    /// <summary>Returns the seconds that are left after this frame.</summary>
    public virtual float CalcMoveTIME(float fTime) => fTime > 0 ? MathF.Max(fTime - Time.Delta, 0) : fTime;

    /// <summary>Called when the selected hero has arrived at the front. The player can act again.</summary>
    public virtual void OnEnterCHAR()
    {
        m_bChanging = false;
        EnableINPUT(true);
        m_fEnterTime = 0;
        m_fExitTime = 0;
        ResetCharPOS(a_vCHAR, a_vEnterPOS);
    }

    /// <summary>Called when a hero has sat down. The next one stands up after a moment.</summary>
    public virtual void OnExitCHAR(KQ_CharacterCtrl? vUnit)
    {
        m_fCamTime = m_fCamSpeed;
        m_fEnterTime = 0;
        m_fExitTime = 0;
        ResetCharPOS(vUnit, vUnit.OrNull()?.Owner.Parent);
    }

    /// <summary>
    /// Puts the touch area of the selected hero above the others, because this hero stands in front of them.
    /// </summary>
    public void SetCharColliderPOS()
    {
        for (var i = 0; i < m_vColliderSet.Length; i++)
            m_vColliderSet[i].Depth = i == m_btSlotIndex ? 1 : 0;
    }

    /// <summary>Lets only drags on the selected hero turn that hero.</summary>
    public void InActiveDrag()
    {
        for (var i = 0; i < m_vUIForwardEventSet.Length; i++)
            m_vUIForwardEventSet[i].a_bForwards = i == m_btSlotIndex;
    }

    /// <summary>Lets the selected hero stand up a moment after the old one has sat down. (The camera stays.)</summary>
    public virtual void UpdateCamera()
    {
        if (m_fCamTime <= 0)
            return;

        m_fCamTime = CalcMoveTIME(m_fCamTime);
        if (m_fCamTime == 0)
            EnterCHAR();
    }

    /// <summary>Now and then, the selected hero plays an animation.</summary>
    public virtual void UpdateMainAction()
    {
        var bPlays = IsActionDue(ref m_fMainActionTime, m_fMainActionInterval, m_iMainActionRate);
        if (bPlays)
            a_vCHAR?.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIAction, ChooseAnimation(m_vMainBlends));
    }

    /// <summary>Now and then, one of the sitting heroes plays an animation.</summary>
    public virtual void UpdateSitAction()
    {
        var bPlays = IsActionDue(ref m_fSitActionTime, m_fSitActionInterval, m_iSitActionRate);
        if (!bPlays)
            return;

        // One or two seats to the right of the selected hero.
        var iSeat = (m_btSlotIndex + 1 + KQ_Util.Random(2)) % SlotCount;
        m_vCHARs[iSeat].OrNull()?.ResetAnimation(KQ_AnimatableUnit.m_iAnimUISitAction, ChooseAnimation(m_vSitBlends));
    }

    /// <summary>
    /// Chooses the ancient set in whose gear a hero is shown. For a hero that the player can create, it is chosen at
    /// random.
    /// </summary>
    private void InitAncientSet(byte btSeat, KQ_CharacterDB? vHero)
    {
        if (vHero is not { a_lSerialNO: 0 })
        {
            m_vAncientID[btSeat] = vHero?.a_vAncientForce?.a_iSetGroupID ?? 0;
            return;
        }

        m_vAncientID[btSeat] = GetAncientForceGroupID(vHero);
        KQ_GlobalChartMGR.a_inst.EquipItemForAncientforce(vHero, m_vAncientID[btSeat]);
    }

    /// <summary>Creates the figure of a hero in its seat. Returns null if that fails.</summary>
    private KQ_CharacterCtrl? CreateSittingHero(KQ_CharacterDB? vHero, SceneObject vSeat)
    {
        var vUnit = CreateMenuFigure(vHero);
        if (!vUnit.Exists())
            return vUnit;

        vUnit.Owner.SetParent(vSeat, keepWorldPlacement: false);
        ResetCharPOS(vUnit, vSeat);
        vUnit.FreezePOS(bFreezeX: true, bFreezeY: true, bFreezeZ: true);
        vUnit.a_bUseNavMesh = false;
        return vUnit;
    }

    /// <summary>Returns true if an interval has ended in this frame, and the hero should play an animation.</summary>
    /// <param name="fTime">Seconds until the interval ends. Starts again when it has ended.</param>
    /// <param name="iRate">Probability in percent.</param>
    private static bool IsActionDue(ref float fTime, float fInterval, int iRate)
    {
        if (iRate < 1)
            return false;

        fTime -= Time.Delta;
        if (fTime >= 0)
            return false;

        fTime = fInterval;
        return KQ_Util.Random(100) < iRate;
    }

    private static int ChooseAnimation(int[]? vBlends) =>
        vBlends is { Length: > 0 } ? vBlends[KQ_Util.Random(vBlends.Length)] : 0;
}

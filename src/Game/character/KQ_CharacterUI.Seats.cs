namespace Orvane.Game;

// The three heroes: who sits, who walks, and what they do while they wait.
public partial class KQ_CharacterUI
{
    private const float ShortestWalk = 0.001f;

    /// <summary>One for each seat.</summary>
    public DragForwarder[] m_vUIForwardEventSet = [];

    /// <summary>The touch area of each seat.</summary>
    public Widget[] m_vColliderSet = [];

    /// <summary>Where the heroes sit.</summary>
    [Needed]
    public SceneObject[] m_vCharSLOTs = [];

    /// <summary>Where each stands when he is chosen.</summary>
    public SceneObject?[]? m_vEnterPOSs;

    /// <summary>Seconds of each seat's walk to the front.</summary>
    public float[]? m_vEnterTIMEs;

    /// <summary>Seconds of each seat's walk back.</summary>
    public float[]? m_vExitTIMEs;

    /// <summary>The clips among which the hero in front chooses.</summary>
    public int[]? m_vMainBlends;

    /// <summary>The clips among which the seated heroes choose.</summary>
    public int[]? m_vSitBlends;

    public float m_fMainActionInterval = 1;
    public float m_fSitActionInterval = 1;

    /// <summary>
    /// Seconds between one hero sitting down and the next standing up; above 0, or the next never does.
    /// </summary>
    public float m_fCamSpeed = 0.3f;

    /// <summary>The chance in percent, at each interval, that the hero in front does something.</summary>
    public int m_iMainActionRate;

    /// <summary>The same for one of the seated heroes.</summary>
    public int m_iSitActionRate;

    private float m_fMainActionTime;
    private float m_fSitActionTime;
    private float m_fEnterTime;
    private float m_fExitTime;
    private float m_fCamTime;

    /// <summary>From the choice of a seat until its hero stands in front.</summary>
    private bool m_bChanging;

    // So many to the right have been asked for since.
    private int m_iSeatsAhead;

    // The key that was pressed in that frame is an answered one.
    private long m_lChangedAt;

    // Who has changed them by the focus frame means to lead that on.
    private bool m_bLeadsFrame;

    public float a_fEnterTIME => m_vEnterTIMEs?.ElementAtOrDefault(m_btSlotIndex) ?? 0;

    public float a_fExitTIME => m_vExitTIMEs?.ElementAtOrDefault(m_btSlotIndex) ?? 0;

    public SceneObject? a_vEnterPOS => m_vEnterPOSs?.ElementAtOrDefault(m_btSlotIndex).OrNull();

    public void OnClick(SceneObject? vTouched)
    {
        if (
            Array.IndexOf(m_vCharSLOTs, vTouched) is >= 0 and var iSeat
            && iSeat != m_btSlotIndex
            && !m_bChanging
            && !m_bBusy
        )
        {
            ExitCHAR((byte)iSeat);
        }
    }

    /// <summary>Chooses the hero so many seats to the right, round the corner.</summary>
    public void ChooseNeighbour(int iSeats) => OnClick(m_vCharSLOTs[(m_btSlotIndex + SlotCount + iSeats) % SlotCount]);

    public void OnDrag(Vector2 vDelta)
    {
        if (a_vCHAR?.Owner is { } vFigure)
            vFigure.Rotation *= Rotations.FromEuler(new Vector3(0, -vDelta.X, 0));
    }

    public virtual void InitCamera3D() => m_v3DCameraHandle.OrNull()?.SetActive(true);

    public virtual void InitCHARs()
    {
        for (byte i = 0; i < SlotCount; i++)
        {
            m_vCHARs[i].OrNull()?.Owner.Destroy();
            var vRecord = a_vAccountCtrl.GetCharacterDB(SlotToChar(i));
            if (vRecord is { a_lSerialNO: 0 })
            {
                // After a reload a new hero still comes with the set that the player has settled on.
                m_vAncientID[i] = m_vAncientID[i] > 0 ? m_vAncientID[i] : GetAncientForceGroupID(vRecord);
                KQ_GlobalChartMGR.a_inst.EquipItemForAncientforce(vRecord, m_vAncientID[i]);
            }
            else
            {
                m_vAncientID[i] = vRecord?.a_vAncientForce?.a_iSetGroupID ?? 0;
            }

            var vUnit = m_vCHARs[i] =
                CreateUnit(vRecord, null, KQ_UnitType.Char, default, default, default, true, 0) as KQ_CharacterCtrl;
            if (!vUnit.Exists())
                continue;

            vUnit.Owner.SetParent(m_vCharSLOTs[i], keepWorldPlacement: false);
            ResetCharPOS(vUnit, m_vCharSLOTs[i]);
            vUnit.FreezePOS(true, true, true);
            vUnit.a_bUseNavMesh = false;
        }

        EnterCHAR();
    }

    public virtual void ResetCharPOS(KQ_CharacterCtrl? vUnit, SceneObject? vPlace)
    {
        if (vUnit.Exists() && vPlace.Exists())
            (vUnit.Owner.Rotation, vUnit.Owner.Position) = (vPlace.Rotation, vPlace.Position);
    }

    public virtual void EnterCHAR()
    {
        var vUnit = a_vCHAR;
        if (!vUnit.Exists() || !vUnit.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIEnter, -1))
        {
            OnEnterCHAR();
            return;
        }

        (m_fEnterTime, m_fExitTime) = (a_fEnterTIME, 0);
        if (a_vEnterPOS is { } vFront)
            vUnit.LookAt(vFront.Position);

        Start(MoveCHAR(vUnit, vUnit.Owner.Parent, a_vEnterPOS, m_fEnterTime, bEnter: true));
    }

    public virtual void ExitCHAR(byte btNewSlot)
    {
        var vUnit = a_vCHAR;
        if (vUnit.Exists() && vUnit.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIExit, -1))
        {
            (m_fEnterTime, m_fExitTime) = (0, a_fExitTIME);
            vUnit.LookAt(m_vCharSLOTs[m_btSlotIndex].Position);
            Start(MoveCHAR(vUnit, a_vEnterPOS, vUnit.Owner.Parent, m_fExitTime, bEnter: false));
        }
        else
        {
            OnExitCHAR(vUnit);
        }

        (m_btSlotIndex, m_bChanging, m_lChangedAt, m_bLeadsFrame) = (
            btNewSlot,
            true,
            Time.Frame,
            Ui.Current.IsFocusVisible
        );
        InActiveDrag();
        EnableINPUT(false);
    }

    public virtual IEnumerator MoveCHAR(
        KQ_CharacterCtrl? vUnit,
        SceneObject? vStart,
        SceneObject? vEnd,
        float fTotal,
        bool bEnter
    )
    {
        if (!vUnit.Exists() || !vStart.Exists() || !vEnd.Exists() || fTotal <= ShortestWalk)
            yield break;

        var (vFrom, vTo) = (vStart.Position, vEnd.Position);
        for (var fLeft = fTotal; fLeft > 0 && vUnit.Exists(); )
        {
            fLeft = bEnter ? m_fEnterTime = CalcMoveTIME(m_fEnterTime) : m_fExitTime = CalcMoveTIME(m_fExitTime);
            vUnit.Owner.Position = Vector3.Lerp(vTo, vFrom, fLeft / fTotal);
            yield return null;
        }
    }

    public virtual float CalcMoveTIME(float fTime) => fTime > 0 ? MathF.Max(fTime - Time.Delta, 0) : fTime;

    public virtual void OnEnterCHAR()
    {
        m_bChanging = false;
        EnableINPUT(true);
        (m_fEnterTime, m_fExitTime) = (0, 0);
        ResetCharPOS(a_vCHAR, a_vEnterPOS);
    }

    public virtual void OnExitCHAR(KQ_CharacterCtrl? vUnit)
    {
        (m_fCamTime, m_fEnterTime, m_fExitTime) = (m_fCamSpeed, 0, 0);
        ResetCharPOS(vUnit, vUnit.OrNull()?.Owner.Parent);
    }

    public void SetCharColliderPOS()
    {
        for (var i = 0; i < m_vColliderSet.Length; i++)
            m_vColliderSet[i].Depth = i == m_btSlotIndex ? 1 : 0;
    }

    public void InActiveDrag()
    {
        for (var i = 0; i < m_vUIForwardEventSet.Length; i++)
            m_vUIForwardEventSet[i].a_bForwards = i == m_btSlotIndex;
    }

    public virtual void UpdateCamera()
    {
        if (m_fCamTime > 0 && (m_fCamTime = CalcMoveTIME(m_fCamTime)) == 0)
            EnterCHAR();
    }

    public virtual void UpdateMainAction()
    {
        if (RollsAction(ref m_fMainActionTime, m_fMainActionInterval, m_iMainActionRate))
            a_vCHAR?.ResetAnimation(KQ_AnimatableUnit.m_iAnimUIAction, AnyOf(m_vMainBlends));
    }

    public virtual void UpdateSitAction()
    {
        if (RollsAction(ref m_fSitActionTime, m_fSitActionInterval, m_iSitActionRate))
        {
            m_vCHARs[(m_btSlotIndex + KQ_Util.Random(2) + 1) % SlotCount]
                .OrNull()
                ?.ResetAnimation(KQ_AnimatableUnit.m_iAnimUISitAction, AnyOf(m_vSitBlends));
        }
    }

    /// <summary>The arrow keys count while the heroes walk too, and are answered once one stands in front.</summary>
    private void FollowArrows()
    {
        if (!m_bChanging)
        {
            var iSeats = m_iSeatsAhead % SlotCount;
            m_iSeatsAhead = 0;
            ChooseNeighbour(iSeats);
        }
        else if (Time.Frame != m_lChangedAt && !m_bLeadsFrame)
        {
            m_iSeatsAhead += (Input.WasPressed(Key.Right) ? 1 : 0) - (Input.WasPressed(Key.Left) ? 1 : 0);
        }
    }

    private static bool RollsAction(ref float fTime, float fInterval, int iRate)
    {
        if (iRate < 1 || (fTime -= Time.Delta) >= 0)
            return false;

        fTime = fInterval;
        return KQ_Util.Random(100) < iRate;
    }

    private static int AnyOf(int[]? vBlends) =>
        vBlends is { Length: > 0 } ? vBlends[KQ_Util.Random(vBlends.Length)] : 0;
}

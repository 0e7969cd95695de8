namespace Orvane.Game;

// In a room one client drives each unit; the others show it from its state messages. Life changes only by the room's
// answers.
public partial class KQ_UnitBase
{
    /// <summary>Seconds between two state messages that follow confirmed hits.</summary>
    public const float m_fHitSyncDELAY = 1;

    /// <summary>Seconds of silence after which a monster's driver has lost it.</summary>
    public const float m_fHostDELAY = 5;

    /// <summary>The account serial of the player whose client drives the unit.</summary>
    [NotContent]
    public long m_lHostID;

    /// <summary>The AI set that the next state message names.</summary>
    [NotContent]
    public int m_iNextAI;

    protected KQ_UnitType m_eNextTargetTYPE;
    protected long m_lNextTargetID;
    protected int m_iNextSKILL;
    protected int m_iNextSEED;
    protected float m_fNextOverforceRate = 1;

    /// <summary>The skill that has gone to the room and not come back yet.</summary>
    protected int m_iNetSKILL;

    private int m_iNetSEED;
    private float m_fHitSyncTIME;
    private float m_fHostTIME;

    public long a_lHostID => m_lHostID;

    public int a_iNextAI
    {
        get => m_iNextAI;
        set => m_iNextAI = value;
    }

    /// <summary>It has been given its place in a closing picture, whatever the client that drives it says.</summary>
    [NotContent]
    public bool a_bPosed { get; set; }

    public bool IsOwnBot => m_bBot && IsDrivenHere;

    /// <summary>Whether the screen is shared and another client drives the unit.</summary>
    public bool IsRemote => KQ_UIBase.a_bCanUseNET && CanREV();

    /// <summary>
    /// Whether state messages are this client's to send. In the town nobody sends any for a character.
    /// </summary>
    protected bool SendsState =>
        a_eNetHostTYPE switch
        {
            KQ_NetOBJType.Char => IsMainOfStage || IsOwnBot,
            KQ_NetOBJType.Unit => true,
            _ => false,
        };

    private static long OwnSerial => Account.a_lSerialNO;

    private bool IsDrivenHere => m_lHostID == OwnSerial;

    private bool IsMainOfStage => HostStage.OrNull()?.a_vMainChar.OrNull()?.m_lUnitID == m_lUnitID;

    /// <summary>Whether a place or a turn that a peer names is a number, and small enough to calculate with.</summary>
    public static bool IsPlausible(Vector3 vValue) => vValue.Length() < 10_000;

    /// <summary>Whether it only mirrors a unit that another client drives.</summary>
    public virtual bool CanREV() => (a_eNetHostTYPE == KQ_NetOBJType.Char || m_fHostTIME > 0) && !IsDrivenHere;

    public virtual bool CanRevPOS() => CanREV() && !a_bPosed;

    public virtual void RevPOS(float fX, float fY, float fZ)
    {
        if (IsPlausible(new Vector3(fX, fY, fZ)) && CanRevPOS())
            ResetPOS(new Vector3(fX, fY, fZ));
    }

    public virtual void RevROT(float fX, float fY, float fZ)
    {
        if (IsPlausible(new Vector3(fX, fY, fZ)) && CanRevPOS())
            ResetROT(new Vector3(fX, fY, fZ));
    }

    /// <summary>A player's character is driven by that player.</summary>
    public virtual void ResetHostID() => ResetHostID(m_lUnitID);

    public void ResetHostID(long lHostID) => m_lHostID = lHostID;

    public virtual void UpdateHostTIME() => m_fHostTIME = CountDown(m_fHostTIME);

    public virtual void OnLoginGameSession()
    {
        (m_bRunTO, m_iNetSKILL) = (false, 0);

        // The answer was lost with the connection.
        if (m_iAskedEXP > 0)
            SendOwnDefend(KQ_DefendAction.LevelUp, a_lEXP, m_iAskedEXP);
    }

    /// <summary>Lets all clients draw the same numbers for what this unit does next.</summary>
    public virtual void ApplyNetSEED()
    {
        if (m_iNetSEED != 0 && KQ_UIBase.a_bCanUseNET)
        {
            KQ_Util.RandomSeed(m_iNetSEED);
            m_iNextSEED = m_iNetSEED = KQ_Util.Random();
        }
    }

    public virtual CC_UNIT_DATA GetCC_UNIT_DATA()
    {
        var (vPOS, vROT) = (Owner.Position, Owner.Euler);
        return new CC_UNIT_DATA
        {
            m_fPosX = vPOS.X,
            m_fPosY = vPOS.Y,
            m_fPosZ = vPOS.Z,
            m_fRotX = vROT.X,
            m_fRotY = vROT.Y,
            m_fRotZ = vROT.Z,
            m_lEXP = a_lEXP,
            m_iHP = m_iHP,
            m_iAI = m_iNextAI,
            m_btTargetTYPE = (byte)m_eNextTargetTYPE,
            m_lTargetID = m_lNextTargetID,
            m_iSKILL = m_iNextSKILL,
            m_iSEED = m_iNextSEED,
            m_iRevival = m_iNextRevival,
            m_fOverforceRate = m_fNextOverforceRate,
            m_fRevivalRemain = m_fRemainRevivalTime,
            m_lHostID = OwnSerial,
        };
    }

    /// <param name="bCheckREV">Only the unit's driver sends.</param>
    public virtual void SendCC_UNIT(bool bDeleted, bool bCheckREV)
    {
        if (!KQ_UIBase.a_bCanUseNET || (bCheckREV && CanREV()) || !SendsState)
            return;

        if (a_eNetHostTYPE == KQ_NetOBJType.Char)
            SendCC_CHAR_UNIT(GetCC_UNIT_DATA(), m_lUnitID, a_isAutoPlay);
        else
            SendCC_UNIT(GetCC_UNIT_DATA(), m_vBasePOS, m_lUnitID, m_vSpawnData?.a_iID ?? 0, 0, bDeleted);
    }

    /// <param name="bCharEnter">The message came with a character's arrival.</param>
    public virtual void OnCC_UNIT_DATA(CC_UNIT_DATA? vMSG, bool bCharEnter)
    {
        if (vMSG == null)
            return;

        // The sender becomes the driver before anything asks whether the unit is remote.
        m_fHostTIME = m_fHostDELAY;
        m_lHostID = vMSG.m_lHostID;
        m_iNetSEED = vMSG.m_iSEED;
        m_fRemainRevivalTime = float.IsFinite(vMSG.m_fRevivalRemain) ? vMSG.m_fRevivalRemain : 0;
        if (a_iAI != vMSG.m_iAI)
            m_vUnitBaseDB?.ResetSKILLs(vMSG.m_iAI);

        OnNetSKILL(vMSG);
        if (!CanREV() && !(bCharEnter && m_bBot))
            return;

        RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        RevROT(vMSG.m_fRotX, vMSG.m_fRotY, vMSG.m_fRotZ);
        m_iNextSEED = vMSG.m_iSEED;
        m_iNextAI = vMSG.m_iAI;
        if (m_vUnitBaseDB == null || vMSG.m_lEXP <= a_lEXP)
            return;

        if (!m_vUnitBaseDB.AddEXP(vMSG.m_lEXP - a_lEXP, 0))
        {
            UpdateGaugeEXP();
            return;
        }

        OnUnitLevelUP(!bCharEnter);
        if (bCharEnter)
            SetHP(WithinGauge(vMSG.m_iHP));
    }

    /// <summary>Whether the message names a skill.</summary>
    public virtual bool OnNetSKILL(CC_UNIT_DATA vMSG)
    {
        if (vMSG.m_iSKILL < 1)
            return false;

        m_iNetSKILL = 0;
        return true;
    }

    public virtual CC_FIXLOCATION GetCC_FIXLOCATION() =>
        new()
        {
            m_lUnitID = m_lHostID,
            m_fBasePosX = m_vBasePOS.X,
            m_fBasePosY = m_vBasePOS.Y,
            m_fBasePosZ = m_vBasePOS.Z,
        };

    public virtual void OnCC_FIXLOCATION(CC_FIXLOCATION vMSG)
    {
        var vHome = new Vector3(vMSG.m_fBasePosX, vMSG.m_fBasePosY, vMSG.m_fBasePosZ);
        if (vMSG.m_lUnitID == m_lHostID && IsPlausible(vHome))
            m_vBasePOS = vHome;
    }

    public virtual CC_ARENAGIVEUP GetCC_ARENAGIVEUP() => new() { m_lUnitID = m_lHostID };

    public virtual void SendCC_ARENAGIVEUP()
    {
        if (!CanREV() && a_eNetHostTYPE == KQ_NetOBJType.Char && IsMainOfStage)
            SendCC_ARENAGIVEUP(GetCC_ARENAGIVEUP());
    }

    /// <param name="bSendNOW">False lets it leave with the other requests at the end of the frame.</param>
    public virtual void SendCS_DEFEND_REQ(
        byte btAction,
        byte btAttackType,
        long lAttackHost,
        int iDamage,
        byte btTeam,
        List<int>? DamageType,
        List<int>? DamageValue,
        float fFreeFightAttackRate,
        bool bSendNOW
    )
    {
        if (!KQ_UIBase.a_bCanUseNET)
            return;

        var vRequest = new CS_DEFEND_REQ
        {
            m_btAction = btAction,
            m_btAttackTYPE = btAttackType,
            m_lAttackHost = lAttackHost,
            m_btTargetTYPE = (byte)m_eUnitTYPE,
            m_lTargetID = m_lUnitID,
            m_iDamage = iDamage,
            m_btTeam = btTeam,
            m_fFreeFightAttackRate = fFreeFightAttackRate,
        };
        if (DamageType != null)
            (vRequest.m_vDT, vRequest.m_vDV) = (DamageType, DamageValue ?? []);

        if (!bSendNOW)
            CurrentScreen?.AddCS_DEFEND_REQ(vRequest);
        else if (RoomSession is { } vRoom)
            vRequest.Send(vRoom);
    }

    /// <summary>Applies a change of life that the room has confirmed.</summary>
    public virtual void OnCS_DEFEND_ACK(
        CS_DEFEND_ACK vMSG,
        KQ_UnitBase? vAttacker,
        KQ_PlayUI? vHostUI,
        KQ_StageData? vStageData
    )
    {
        var iBefore = m_iHP;
        m_iHP = WithinGauge((long)m_iHP - vMSG.m_iDamage);

        // The room, too, counts for nobody what a last blow had beyond the life that was left.
        var iTaken = iBefore - m_iHP;
        var vPlayer = vAttacker.OrNull() is { m_eUnitTYPE: KQ_UnitType.Char, m_vUnitBaseDB: not null }
            ? vAttacker
            : null;
        if (vPlayer.Exists())
        {
            if (m_vUnitBaseDB != null && IsBossOf(vStageData))
            {
                vPlayer.m_lDmgCrystal += iTaken;
                vPlayer.m_fPlunderContribution = (float)vPlayer.m_lDmgCrystal / m_iMaxHP;
            }

            CurrentScreen?.CalcLevelOfContribution(unchecked((int)vPlayer.m_lDmgCrystal), vPlayer);
        }

        if (
            vAttacker.Exists()
            && m_vSpawnData?.a_eSquad == KQ_Squad.Boss
            && StageMode.Get(vStageData).TeamShareOfBossHealth > 0
        )
        {
            BeginTally(vHostUI);
            CalcSquadDamage(vAttacker.m_lUnitID, Math.Abs(iTaken), vHostUI, false);
        }

        // Every blow carries its skill's rate, so harm without one has come back from whom it struck.
        HitNumbers.Replay(
            this,
            vAttacker,
            vMSG.m_vDT,
            vMSG.m_vDV,
            bReflected: vMSG is { m_iDamage: > 0, m_fFreeFightAttackRate: 0 }
        );
        UpdateGaugeHP();
        if (vPlayer.Exists())
            RewardOnline(vPlayer, vMSG.m_iDamage);

        if (!CanREV() && m_fHitSyncTIME <= 0)
        {
            m_fHitSyncTIME = m_fHitSyncDELAY;
            SendCC_UNIT(false, true);
        }

        DoSpawnTRAP(KQ_TriggerType.hp);
    }

    /// <summary>A request without an attacker and without numbers.</summary>
    private void SendOwnDefend(byte btAction, long lValue, int iAmount) =>
        SendCS_DEFEND_REQ(btAction, 0, lValue, iAmount, m_btTEAM, null, null, 0, false);
}

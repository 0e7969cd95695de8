namespace Orvane.Game;

// Units in a room. One client controls each unit and sends its state. The others show the unit as the messages say.
// Health changes only when the service confirms it.
public partial class KQ_UnitBase
{
    /// <summary>Seconds between two state messages after hits.</summary>
    public const float m_fHitSyncDELAY = 1;

    /// <summary>Seconds without a state message after which any client can take over a monster.</summary>
    public const float m_fHostDELAY = 5;

    /// <summary>Length up to which a position or rotation from another client is accepted.</summary>
    private const float LargestPlausibleLength = 10_000;

    /// <summary>Account number of the player whose client controls the unit.</summary>
    [NotContent]
    public long m_lHostID;

    /// <summary>AI set in the next state message.</summary>
    [NotContent]
    public int m_iNextAI;

    // Skill in the next state message, with its target, random seed and overforce factor.
    protected KQ_UnitType m_eNextTargetTYPE;
    protected long m_lNextTargetID;
    protected int m_iNextSKILL;
    protected int m_iNextSEED;
    protected float m_fNextOverforceRate = 1;

    /// <summary>ID of the skill that was sent to the room and has not come back yet. 0 if there is none.</summary>
    protected int m_iNetSKILL;

    private int m_iNetSEED;

    /// <summary>Seconds until a hit can cause another state message.</summary>
    private float m_fHitSyncTIME;

    /// <summary>Seconds until any client can take over the unit.</summary>
    private float m_fHostTIME;

    public long a_lHostID => m_lHostID;

    public int a_iNextAI
    {
        get => m_iNextAI;
        set => m_iNextAI = value;
    }

    /// <summary>
    /// True while the unit is posing for the end of a stage. It then ignores positions from the client that controls
    /// it.
    /// </summary>
    [NotContent]
    public bool a_bPosed { get; set; }

    /// <summary>True for a bot that this client controls.</summary>
    public bool IsOwnBot => m_bBot && IsControlledHere;

    /// <summary>True if another client controls the unit. This is the same as <see cref="CanREV"/>.</summary>
    public bool IsControlledElsewhere => CanREV();

    /// <summary>True if the screen is shared through a room and another client controls the unit.</summary>
    public bool IsRemote => KQ_UIBase.a_bCanUseNET && IsControlledElsewhere;

    /// <summary>
    /// True if this client may send state messages for the unit. For heroes, this is only so in stages. In the town,
    /// there are none.
    /// </summary>
    protected bool SendsState =>
        a_eNetHostTYPE switch
        {
            KQ_NetOBJType.Char => IsMainHeroOfStage || IsOwnBot,
            KQ_NetOBJType.Unit => true,
            _ => false,
        };

    private static long OwnAccountNumber => Account.a_lSerialNO;

    private bool IsControlledHere => m_lHostID == OwnAccountNumber;

    private bool IsMainHeroOfStage => HostStage.OrNull()?.a_vMainChar.OrNull()?.m_lUnitID == m_lUnitID;

    /// <summary>
    /// Returns false for a position or rotation from another client that is no number, or too large to calculate with.
    /// </summary>
    public static bool IsPlausible(Vector3 vValue) => vValue.Length() < LargestPlausibleLength;

    /// <summary>
    /// Returns true if another client controls the unit. A monster can be controlled by any client when its messages
    /// have stopped for a while.
    /// </summary>
    public virtual bool CanREV()
    {
        var hasController = a_eNetHostTYPE == KQ_NetOBJType.Char || m_fHostTIME > 0;
        return hasController && !IsControlledHere;
    }

    /// <summary>Returns true if the unit takes over positions from the client that controls it.</summary>
    public virtual bool CanRevPOS() => IsControlledElsewhere && !a_bPosed;

    public virtual void RevPOS(float fX, float fY, float fZ)
    {
        var vPOS = new Vector3(fX, fY, fZ);
        if (IsPlausible(vPOS) && CanRevPOS())
            ResetPOS(vPOS);
    }

    public virtual void RevROT(float fX, float fY, float fZ)
    {
        var vROT = new Vector3(fX, fY, fZ);
        if (IsPlausible(vROT) && CanRevPOS())
            ResetROT(vROT);
    }

    /// <summary>Lets the player's own client control the player's hero.</summary>
    public virtual void ResetHostID() => ResetHostID(m_lUnitID);

    public void ResetHostID(long lHostID) => m_lHostID = lHostID;

    public virtual void UpdateHostTIME() => m_fHostTIME = CountDown(m_fHostTIME);

    /// <summary>Called when the client has connected to the room again. Replies to earlier requests are lost.</summary>
    public virtual void OnLoginGameSession()
    {
        m_bRunTO = false;
        m_iNetSKILL = 0;
        if (m_iUnconfirmedEXP > 0)
            SendOwnDefend(KQ_DefendAction.LevelUp, lValue: a_lEXP, iAmount: m_iUnconfirmedEXP);
    }

    /// <summary>Makes all clients in a room draw the same random numbers for the next action of this unit.</summary>
    public virtual void ApplyNetSEED()
    {
        if (m_iNetSEED == 0 || !KQ_UIBase.a_bCanUseNET)
            return;

        KQ_Util.RandomSeed(m_iNetSEED);
        m_iNetSEED = KQ_Util.Random();
        m_iNextSEED = m_iNetSEED;
    }

    /// <summary>
    /// Makes all clients in a room draw the same random numbers for the next action. This is the same as
    /// <see cref="ApplyNetSEED"/>.
    /// </summary>
    protected void UseSharedRandomNumbers() => ApplyNetSEED();

    /// <summary>Creates a message with the current state of the unit, and with the skill that it uses next.</summary>
    public virtual CC_UNIT_DATA GetCC_UNIT_DATA()
    {
        var vPOS = Owner.Position;
        var vROT = Owner.Euler;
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
            m_lHostID = OwnAccountNumber,
        };
    }

    /// <summary>Sends the state of the unit to the room.</summary>
    /// <param name="bDeleted">True if the unit has left the stage.</param>
    /// <param name="bCheckREV">If true, does nothing while another client controls the unit.</param>
    public virtual void SendCC_UNIT(bool bDeleted, bool bCheckREV)
    {
        if (!KQ_UIBase.a_bCanUseNET || !SendsState)
            return;

        if (bCheckREV && IsControlledElsewhere)
            return;

        if (a_eNetHostTYPE == KQ_NetOBJType.Char)
            SendCC_CHAR_UNIT(GetCC_UNIT_DATA(), m_lUnitID, a_isAutoPlay);
        else
            SendMonsterState(bDeleted);
    }

    private void SendMonsterState(bool bDeleted) =>
        SendCC_UNIT(
            GetCC_UNIT_DATA(),
            m_vBasePOS,
            m_lUnitID,
            iSpawnID: m_vSpawnData?.a_iID ?? 0,
            fSpawnDELAY: 0,
            bDeleted
        );

    /// <summary>Sends the state of the unit to the room, if this client controls the unit.</summary>
    public void SendState() => SendCC_UNIT(bDeleted: false, bCheckREV: true);

    /// <summary>Handles a state message. Its sender controls the unit from now on.</summary>
    /// <param name="bCharEnter">True if the message is part of a hero's introduction to the room.</param>
    public virtual void OnCC_UNIT_DATA(CC_UNIT_DATA? vMSG, bool bCharEnter)
    {
        if (vMSG == null)
            return;

        // The calls below ask who controls the unit, so this comes first.
        m_lHostID = vMSG.m_lHostID;

        // Protects the unit for a few seconds from being taken over by other clients.
        m_fHostTIME = m_fHostDELAY;

        m_iNetSEED = vMSG.m_iSEED;
        m_fRemainRevivalTime = float.IsFinite(vMSG.m_fRevivalRemain) ? vMSG.m_fRevivalRemain : 0;
        if (a_iAI != vMSG.m_iAI)
            m_vUnitBaseDB?.ResetSKILLs(vMSG.m_iAI);

        // The client that has sent a skill also waits for this message before it uses the skill.
        OnNetSKILL(vMSG);

        // This client's own bot is also created from a message, which contains its first state.
        var isNewBot = bCharEnter && m_bBot;
        if (IsControlledElsewhere || isNewBot)
            TakeOverState(vMSG, bCharEnter);
    }

    /// <summary>Reads what only the client knows that has controlled the unit.</summary>
    private void TakeOverState(CC_UNIT_DATA vMSG, bool bCharEnter)
    {
        RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        RevROT(vMSG.m_fRotX, vMSG.m_fRotY, vMSG.m_fRotZ);
        m_iNextSEED = vMSG.m_iSEED;
        m_iNextAI = vMSG.m_iAI;
        TakeOverEXP(vMSG, bCharEnter);
    }

    /// <summary>
    /// Handles the skill in a state message: the stick no longer waits for it. Returns false if there is none.
    /// </summary>
    public virtual bool OnNetSKILL(CC_UNIT_DATA vMSG)
    {
        if (vMSG.m_iSKILL < 1)
            return false;

        m_iNetSKILL = 0;
        return true;
    }

    /// <summary>Creates the message about the unit's base position, to which automatic play returns.</summary>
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
        var vBasePOS = new Vector3(vMSG.m_fBasePosX, vMSG.m_fBasePosY, vMSG.m_fBasePosZ);
        if (vMSG.m_lUnitID == m_lHostID && IsPlausible(vBasePOS))
            m_vBasePOS = vBasePOS;
    }

    public virtual CC_ARENAGIVEUP GetCC_ARENAGIVEUP() => new() { m_lUnitID = m_lHostID };

    /// <summary>Tells the room that the player has given up an arena match.</summary>
    public virtual void SendCC_ARENAGIVEUP()
    {
        if (!IsControlledElsewhere && a_eNetHostTYPE == KQ_NetOBJType.Char && IsMainHeroOfStage)
            SendCC_ARENAGIVEUP(GetCC_ARENAGIVEUP());
    }

    /// <summary>
    /// Asks the service to change the health of this unit, or something else that belongs to the fight. Does nothing
    /// offline.
    /// </summary>
    /// <param name="btAction">Value of <see cref="KQ_DefendAction"/>.</param>
    /// <param name="lAttackHost">ID of the attacker. Some actions use it for another value.</param>
    /// <param name="iDamage">Health that the unit loses. A negative value heals.</param>
    /// <param name="DamageType">Kinds of the damage numbers (see <see cref="HitNumbers"/>).</param>
    /// <param name="DamageValue">Damage numbers.</param>
    /// <param name="bSendNOW">If false, the request is sent at the end of the frame, together with others.</param>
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
        {
            vRequest.m_vDT = DamageType;
            vRequest.m_vDV = DamageValue ?? [];
        }

        if (!bSendNOW)
            CurrentScreen?.AddCS_DEFEND_REQ(vRequest);
        else if (RoomSession is { } vRoom)
            vRequest.Send(vRoom);
    }

    /// <summary>
    /// Applies a hit or a recovery that the service has confirmed: changes the health, shows the numbers and rewards
    /// the attacker.
    /// </summary>
    public virtual void OnCS_DEFEND_ACK(
        CS_DEFEND_ACK vMSG,
        KQ_UnitBase? vAttacker,
        KQ_PlayUI? vHostUI,
        KQ_StageData? vStageData
    )
    {
        // The damage can be higher than the health that is left. Only the health that is really lost counts for the
        // attacker.
        var iBefore = m_iHP;
        m_iHP = ClampHP((long)m_iHP - vMSG.m_iDamage);
        var iLostHealth = iBefore - m_iHP;

        var isHero = vAttacker.OrNull() is { m_eUnitTYPE: KQ_UnitType.Char, m_vUnitBaseDB: not null };
        var vHero = isHero ? vAttacker : null;
        if (vHero != null)
            CountContribution(vHero, iLostHealth, vStageData);

        var isSharedBoss =
            m_vSpawnData?.a_eSquad == KQ_Squad.Boss && StageMode.Get(vStageData).TeamShareOfBossHealth > 0;
        if (vAttacker.Exists() && isSharedBoss)
        {
            StartCountingDamage(vHostUI);
            CalcSquadDamage(vAttacker.m_lUnitID, Math.Abs(iLostHealth), vHostUI, bInit: false);
        }

        HitNumbers.ShowConfirmed(this, vAttacker, vMSG.m_vDT, vMSG.m_vDV);
        UpdateGaugeHP();
        if (vHero.Exists())
            RewardOnline(vHero, vMSG.m_iDamage);

        if (!IsControlledElsewhere && m_fHitSyncTIME <= 0)
        {
            m_fHitSyncTIME = m_fHitSyncDELAY;
            SendState();
        }

        TellLevelScript(KQ_TriggerType.hp);
    }

    /// <summary>Adds the experience that the unit has gained on the client that controls it.</summary>
    private void TakeOverEXP(CC_UNIT_DATA vMSG, bool bCharEnter)
    {
        var lGained = vMSG.m_lEXP - a_lEXP;
        if (m_vUnitBaseDB == null || lGained <= 0)
            return;

        var hasNewLevel = m_vUnitBaseDB.AddEXP(lGained, fEventEXP: 0);
        if (!hasNewLevel)
        {
            UpdateGaugeEXP();
            return;
        }

        OnUnitLevelUP(bExecFX: !bCharEnter);

        // The new level has restored all health. A hero who enters may have less, so theirs is set again.
        if (bCharEnter)
            SetHP(ClampHP(vMSG.m_iHP));
    }

    /// <summary>Counts a hero's damage to the boss of a stage, and updates the hero's contribution.</summary>
    private void CountContribution(KQ_UnitBase vHero, int iLostHealth, KQ_StageData? vStageData)
    {
        if (m_vUnitBaseDB != null && IsBossOf(vStageData))
        {
            vHero.m_lDmgCrystal += iLostHealth;
            vHero.m_fPlunderContribution = (float)vHero.m_lDmgCrystal / m_iMaxHP;
        }

        CurrentScreen?.CalcLevelOfContribution(unchecked((int)vHero.m_lDmgCrystal), vHero);
    }

    /// <summary>Sends a request that concerns only this unit, without an attacker.</summary>
    /// <param name="lValue">Additional value of the action, such as the number of a revival.</param>
    private void SendOwnDefend(
        byte btAction,
        long lValue,
        int iAmount,
        List<int>? vKinds = null,
        List<int>? vValues = null
    ) =>
        SendCS_DEFEND_REQ(
            btAction,
            btAttackType: 0,
            lAttackHost: lValue,
            iDamage: iAmount,
            m_btTEAM,
            vKinds,
            vValues,
            fFreeFightAttackRate: 0,
            bSendNOW: false
        );
}

namespace Orvane.Game;

// Monsters that the level script spawns. Each spawn table row places at most one living monster, whose registry id is
// calculated from the id of the row.
public partial class KQ_PlayUI
{
    // Monsters that will appear after a delay, by registry id. The value is the latest state that the room has sent, or
    // null.
    private readonly Dictionary<int, CC_UNIT_DATA?> m_dicSpawnDATA = [];

    // Number of the frame in which a delayed monster last appeared.
    private long m_lLastSpawnFrame = -1;

    private static int FirstMonsterID => KQ_Util.GetUnitBaseID(KQ_UnitType.None);

    /// <summary>
    /// True if a group has a living monster. A monster that will appear after a delay counts too: otherwise its wave
    /// would seem to be defeated. Group 0 stands for all groups.
    /// </summary>
    public override bool ExistsAliveUnit(int iGroupID)
    {
        foreach (var iInstID in m_dicSpawnDATA.Keys)
        {
            var vSpawn = Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iInstID - FirstMonsterID);
            if (iGroupID == 0 || vSpawn?.a_iGroupID == iGroupID)
                return true;
        }

        return base.ExistsAliveUnit(iGroupID);
    }

    /// <summary>
    /// Spawns monsters of the action's groups. In a room, every client uses the action's seed, so that all draw the
    /// same monsters and places.
    /// </summary>
    public void SpawnUnit(KQ_ActionUnit vAction, KQ_OBJBase? vHost)
    {
        if (a_bUseNET)
            KQ_Util.RandomSeed(vAction.a_iSEED);

        foreach (var iGroup in vAction.a_vGroups)
        {
            foreach (var vSpawn in PickSpawns(iGroup))
                SpawnUnit(vSpawn, PositionOf(vHost));
        }
    }

    /// <summary>
    /// Spawns the monster of a spawn row, unless it is already there. In a room, this only announces the monster, which
    /// appears on all clients when the room sends the announcement back.
    /// </summary>
    public void SpawnUnit(KQ_SpawnData vSpawn, Vector3 vHostPOS)
    {
        var iInstID = FirstMonsterID + vSpawn.a_iID;

        // m_dicSpawnDATA contains the monsters that will appear after a delay.
        var isThere = FindUnit<KQ_UnitBase>(iInstID).Exists() || m_dicSpawnDATA.ContainsKey(iInstID);
        if (isThere || FindUnitRow(vSpawn) is not { } vRow)
            return;

        var vMonster = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(vRow);

        // The monster appears here, and later returns here when it has no target.
        var vPOS = vSpawn.PickPOS(vHostPOS);
        if (a_bUseNET)
            AnnounceSpawn(vSpawn, vMonster, vPOS, iInstID);
        else
            DoSpawnUnit(vSpawn, vMonster, vBasePOS: vPOS, vPOS, iInstID, vSpawn.a_fSpawnDelay, vDATA: null);
    }

    /// <summary>Spawns a monster at once or after its delay.</summary>
    /// <param name="vBasePOS">Place to which the monster belongs and returns.</param>
    /// <param name="vPOS">Place where the monster appears.</param>
    /// <param name="iInstID">Registry id of the monster.</param>
    /// <param name="fDelay">Seconds until the monster appears.</param>
    /// <param name="vDATA">State that the room has sent, or null when the player is alone.</param>
    public void DoSpawnUnit(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        float fDelay,
        CC_UNIT_DATA? vDATA
    )
    {
        if (fDelay <= 0)
        {
            SpawnUNIT(vSpawn, vDB, vBasePOS, vPOS, iInstID, vDATA);
            return;
        }

        var isNew = RegSpawnDATA(iInstID, vDATA);
        if (isNew)
            Start(SpawnLater(vSpawn, vDB, vBasePOS, vPOS, iInstID, fDelay));
    }

    /// <summary>
    /// Notes that a monster will appear after a delay, or the newest state of such a monster. Returns false if the
    /// monster was already noted.
    /// </summary>
    public bool RegSpawnDATA(int iInstID, CC_UNIT_DATA? vDATA)
    {
        var isNew = !m_dicSpawnDATA.ContainsKey(iInstID);
        m_dicSpawnDATA[iInstID] = vDATA;
        return isNew;
    }

    /// <summary>Forgets a monster that would have appeared after a delay.</summary>
    public void UnRegSpawnDATA(int iInstID) => m_dicSpawnDATA.Remove(iInstID);

    /// <summary>
    /// Creates a monster at once, with the state that the room has sent for it. Returns null if its model is missing.
    /// </summary>
    public KQ_UnitBase? SpawnUNIT(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        CC_UNIT_DATA? vDATA
    )
    {
        // Monsters that were in the room before the player came do not play their arrival.
        var isArriving = !a_bUseNET || a_bOBJReady;
        var vUnit = CreateUnit(vDB, vSpawn, KQ_UnitType.None, vBasePOS, vPOS, vSpawn.a_vSpawnROT, isArriving, iInstID);
        if (!vUnit.Exists())
            return null;

        vUnit.m_lUnitID = vUnit.a_iID;
        if (vDATA != null)
        {
            vUnit.OnCC_UNIT_DATA(vDATA, bCharEnter: false);
            vUnit.SetHP(vDATA.m_iHP);
        }

        a_vGamePanel.OrNull()?.ResetUnitGaugeHP(vUnit, vDB.a_strNameKey, vSpawn.a_iGaugeHP);
        return vUnit;
    }

    /// <summary>Tells the room about a monster that this client wants to spawn.</summary>
    private void AnnounceSpawn(KQ_SpawnData vSpawn, KQ_UnitDB vMonster, Vector3 vPOS, int iInstID)
    {
        var vDATA = new CC_UNIT_DATA
        {
            m_iHP = vMonster.GetSTAT(KQ_StatType.HP) + vMonster.GetSTAT(KQ_StatType.ExtraHP),
            m_lEXP = vMonster.a_lEXP,

            // This client will control the monster.
            m_lHostID = Account.a_lSerialNO,
            m_fPosX = vPOS.X,
            m_fPosY = vPOS.Y,
            m_fPosZ = vPOS.Z,
            m_fRotX = vSpawn.a_vSpawnROT.X,
            m_fRotY = vSpawn.a_vSpawnROT.Y,
            m_fRotZ = vSpawn.a_vSpawnROT.Z,
        };
        SendCC_UNIT(vDATA, vPOS, iInstID, vSpawn.a_iID, vSpawn.a_fSpawnDelay, bDeleted: false);

        // A live raid notes which boss it has reached.
        (Mode as LiveRaidMode)?.OnSpawn(vSpawn);
    }

    /// <summary>
    /// Creates a monster when its delay has passed. The delay stops during a pause. Does nothing if the monster was
    /// cancelled meanwhile.
    /// </summary>
    private IEnumerator SpawnLater(
        KQ_SpawnData vSpawn,
        KQ_UnitBaseDB vDB,
        Vector3 vBasePOS,
        Vector3 vPOS,
        int iInstID,
        float fDelay
    )
    {
        // PERF: Only one monster appears in each frame, because creating a whole wave at once takes noticeably long.
        while (fDelay > 0 || m_lLastSpawnFrame == Time.Frame)
        {
            yield return null;
            if (a_bCanPlay)
                fDelay -= Time.Delta;
        }

        m_lLastSpawnFrame = Time.Frame;
        if (m_dicSpawnDATA.TryGetValue(iInstID, out var vDATA))
        {
            var vUnit = SpawnUNIT(vSpawn, vDB, vBasePOS, vPOS, iInstID, vDATA);
            vUnit.OrNull()?.SendCC_UNIT(bDeleted: false, bCheckREV: false);
            UnRegSpawnDATA(iInstID);
        }
    }
}

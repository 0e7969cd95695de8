namespace Orvane.Game;

/// <summary>
/// The base class of screens with units in 3D, such as stages and the town. It creates the units, finds them by their
/// ids and updates them in every frame.
/// </summary>
public partial class KQ_UIBaseEx : KQ_UIBase
{
    private const int UsualBlend = 1;

    /// <summary>Units that are part of the scene. Their ids depend on their index, so entries may be empty.</summary>
    public KQ_UnitBase?[]? m_vSceneUNITs;

    /// <summary>The controller of the 3D camera.</summary>
    public KQ_CameraCtrl? m_vCamera3D;

    /// <summary>The object that cutscenes move in order to move the camera.</summary>
    public SceneObject? m_v3DCameraHandle;

    /// <summary>The widgets that <see cref="ShowGameUIs"/> shows and hides.</summary>
    public SceneObject? m_vGameUIs;

    /// <summary>More widgets that the names over the units must not cover.</summary>
    public SceneObject?[]? m_vPanels;

    /// <summary>The parent of all units that are created later.</summary>
    public SceneObject? m_vRoot3D;

    /// <summary>The parent of all effects that are created later.</summary>
    public SceneObject? m_vFXs;

    /// <summary>True if the scene has a navigation mesh, on which units find their way.</summary>
    public bool m_bHasNavMesh = true;

    /// <summary>
    /// The animation with which units appear that have no spawn row. <see cref="KQ_AnimatableUnit.m_iAnimCancel"/>
    /// means none.
    /// </summary>
    public int m_iSpawnAnimID = KQ_AnimatableUnit.m_iAnimCancel;

    /// <summary>The variant of that animation.</summary>
    public int m_iSpawnBlend = UsualBlend;

    // All units by id, in the order in which they have appeared. Searches draw random numbers for each unit, so this
    // order must be the same for all players in a room.
    private readonly OrderedDictionary<int, KQ_UnitBase> m_dicUNIT = [];

    // PERF: UpdateUnits goes through a copy of the dictionary, because units appear and die meanwhile. The list is
    // reused, so that copying allocates no memory.
    private readonly List<KeyValuePair<int, KQ_UnitBase>> m_vUnitsToUpdate = [];

    /// <summary>The current screen if it has units, otherwise null.</summary>
    public static KQ_UIBaseEx? a_vCurrent3D => a_vCurrentUI as KQ_UIBaseEx;

    public SceneObject? a_vGameUIs => m_vGameUIs;

    public SceneObject? a_v3DCameraHandle => m_v3DCameraHandle;

    public SceneObject? a_vRoot3D => m_vRoot3D;

    public KQ_CameraCtrl? a_vCamera3D => m_vCamera3D;

    public bool a_bHasNavMesh => m_bHasNavMesh;

    public OrderedDictionary<int, KQ_UnitBase> a_dicUNIT => m_dicUNIT;

    public KQ_UnitBase?[]? a_vSceneUNITs => m_vSceneUNITs;

    /// <summary>Registers the units that are part of the scene.</summary>
    public virtual void InitSceneUnit()
    {
        for (var i = 0; i < m_vSceneUNITs?.Length; i++)
        {
            if (m_vSceneUNITs[i].OrNull() is not { } vUnit)
                continue;

            var iID = KQ_Util.GetUnitBaseID(KQ_UnitType.Scene) + i;
            vUnit.m_eUnitTYPE = KQ_UnitType.Scene;
            vUnit.m_lUnitID = iID;
            vUnit.RegUNIT(iID);
        }
    }

    public virtual void ShowGameUIs(bool bShow) => m_vGameUIs.OrNull()?.SetActive(bShow);

    /// <summary>Creates the model of a unit and registers the unit. Returns null if there is no such model.</summary>
    /// <param name="vBasePOS">The place to which a monster returns.</param>
    /// <param name="bDoSpawnANI">True if the unit appears with an animation.</param>
    /// <param name="iInstID">The id of the unit. 0 to use the next free one.</param>
    public virtual KQ_UnitBase? CreateUnit(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        KQ_UnitType eUnitTYPE,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        bool bDoSpawnANI,
        int iInstID
    )
    {
        if (vDB == null)
            return null;

        var vModel = CreateOBJ(KQ_ResMGR.a_inst.Load<SceneObject>(vDB.a_strModel), m_vRoot3D);
        if (!vModel.Exists())
            return null;

        if (vModel.Find<KQ_UnitBase>(alsoInactive: true).OrNull() is not { } vUnit)
        {
            vModel.Destroy();
            return null;
        }

        var iAnimID = KQ_AnimatableUnit.m_iAnimCancel;
        var iBlend = UsualBlend;
        if (bDoSpawnANI)
        {
            iAnimID = vSpawn?.a_iSpawnAnimID ?? m_iSpawnAnimID;
            iBlend = vSpawn?.a_iSpawnBlend ?? m_iSpawnBlend;
        }

        vUnit.m_eUnitTYPE = eUnitTYPE;
        vUnit.m_vROOT = vModel;
        vUnit.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iAnimID, iBlend);
        vUnit.RegUNIT(iInstID);

        // Create the effects of the hero's skills now, two of each, so that the fight does not stutter later.
        if (vUnit is KQ_CharacterCtrl)
            SpawnPool.KeepFor(vUnit.Owner, 2);

        return vUnit;
    }

    /// <summary>Creates the figure of a hero for a menu. Returns null if the hero is null or has no model.</summary>
    /// <param name="bDoSpawnANI">False if the figure must not move.</param>
    protected KQ_CharacterCtrl? CreateMenuFigure(KQ_CharacterDB? vHero, bool bDoSpawnANI = true) =>
        CreateUnit(
            vHero,
            vSpawn: null,
            KQ_UnitType.Char,
            vBasePOS: default,
            vPOS: default,
            vROT: default,
            bDoSpawnANI,
            iInstID: 0
        ) as KQ_CharacterCtrl;

    public virtual SceneObject? CreateOBJ(SceneObject? vOBJ, SceneObject? vParent) =>
        vOBJ.OrNull()?.Clone(vParent.OrNull());

    public virtual SceneObject? CreateFX(string? strPath) => CreateFX(KQ_ResMGR.a_inst.Load<SceneObject>(strPath));

    public virtual SceneObject? CreateFX(SceneObject? vOBJ) => CreateOBJ(vOBJ, m_vFXs);

    /// <summary>Returns the lowest free id for units of this type.</summary>
    public virtual int GenUnitID(KQ_UnitType eUnitType)
    {
        var iID = KQ_Util.GetUnitBaseID(eUnitType);
        while (m_dicUNIT.ContainsKey(iID))
            iID++;

        return iID;
    }

    /// <summary>
    /// Registers a unit and returns its id. Only <see cref="KQ_UnitBase.RegUNIT"/> may call this, because the unit has
    /// to remember the id.
    /// </summary>
    /// <param name="iInstID">
    /// The id. 0 to use the next free one. If another unit has this id, the new one replaces it.
    /// </param>
    public virtual int RegUNIT(KQ_UnitBase? vUnit, int iInstID)
    {
        if (!vUnit.Exists())
            return 0;

        if (iInstID < 1)
            iInstID = GenUnitID(vUnit.m_eUnitTYPE);
        else
            UnRegUNIT(iInstID);

        m_dicUNIT[iInstID] = vUnit;
        return iInstID;
    }

    public virtual void UnRegUNIT(int iInstID) => m_dicUNIT.Remove(iInstID);

    /// <summary>Makes a unit run to another unit.</summary>
    public virtual void MoveUNIT(KQ_AnimatableUnit? vUNIT, KQ_AnimatableUnit? vGOAL)
    {
        if (vUNIT.Exists() && vGOAL.Exists())
            vUNIT.RunTO(vGOAL);
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitSceneUnit();
    }

    protected override void OnFixedFrame()
    {
        base.OnFixedFrame();
        UpdateUnits(nameof(KQ_UnitBase.OnFixedUPDATE), static vUnit => vUnit.OnFixedUPDATE());
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateUnits(nameof(KQ_UnitBase.OnPreUPDATE), static vUnit => vUnit.OnPreUPDATE());
        UpdateUnits(nameof(KQ_UnitBase.OnUPDATE), static vUnit => vUnit.OnUPDATE());
        UpdateUnits(nameof(KQ_UnitBase.OnPostUPDATE), static vUnit => vUnit.OnPostUPDATE());
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        UpdateUnits(nameof(KQ_UnitBase.OnLateUPDATE), static vUnit => vUnit.OnLateUPDATE());
    }

    /// <summary>
    /// Calls a method of all units. An exception in one unit does not stop the others. Units that appear meanwhile are
    /// called the next time.
    /// </summary>
    /// <param name="strMethod">The name of the method, for the log.</param>
    private void UpdateUnits(string strMethod, Action<KQ_UnitBase> vUpdate)
    {
        m_vUnitsToUpdate.Clear();
        m_vUnitsToUpdate.AddRange(m_dicUNIT);
        foreach (var (iID, vUnit) in m_vUnitsToUpdate)
        {
            // An earlier unit may have removed this one or taken its id.
            var bIsRegistered = m_dicUNIT.TryGetValue(iID, out var vRegistered) && vRegistered == vUnit;
            if (!bIsRegistered || !vUnit.Exists())
                continue;

            try
            {
                vUpdate(vUnit);
            }
            catch (Exception vFailure)
            {
                Log.Error($"{strMethod} of {vUnit} failed", vFailure);
            }
        }
    }
}

namespace Orvane.Game;

// The weapon of the shown set, and the slots of its ten items. The weapon belongs to a figure of the hero. All other
// parts of the figure are hidden.
public partial class KQ_AncientForceUI
{
    /// <summary>The weapon turns this many degrees in a fifth of a second.</summary>
    private const float m_WaePonRotY = 5;

    [Needed]
    public FigureView m_vFigure = null!;

    /// <summary>Diagram of the chemistry between the items.</summary>
    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLine = null!;

    /// <summary>Has the materials for the weapon of a set whose skill is not unlocked.</summary>
    [Needed]
    public KQ_MaterialCtrl m_vWaeponMaterialCtrls = null!;

    /// <summary>Slots of the items, by <see cref="KQ_EquipPart"/>.</summary>
    public KQ_ItemCtrl[] m_vItemCtrl = [];

    /// <summary>
    /// Places of the weapon for each class. The index is the class id minus 1. A second weapon is shown turned around.
    /// </summary>
    public SceneObject[] m_vWaeponSpawns = [];

    private KQ_CharacterCtrl? m_vMainChar;

    // False while the player holds the weapon.
    private bool m_bAutoRot;

    public KQ_MaterialCtrl? a_vWaeponMaterialCtrls => m_vWaeponMaterialCtrls;

    /// <summary>Returns true if the skill of the shown set is unlocked.</summary>
    public bool AncientLiberateCheck() => ShownProgress.a_bLiberate;

    /// <summary>Called when the player takes hold of the weapon or lets it go.</summary>
    public void OnPress(bool bPressed) => m_bAutoRot = !bPressed;

    /// <summary>
    /// Shows the weapon of the ancient set, and the other items of the set in the slots around it. The soul of the set
    /// is a buff. While it is active, the set counts as complete.
    /// </summary>
    public void EquipItem()
    {
        if (m_vMainChar.OrNull()?.a_vCharacterDB is not { } vShownHero)
            return;

        var vProgress = ShownProgress;
        var hasSoul = vProgress.a_bApplying && IsSoulBuffTime();
        ShowSlots(vShownHero, vProgress, hasSoul);

        // The weapons of a set can look different. The player sees the one that they have selected.
        var vSelectedWeapon = m_vSelectedItems[(int)KQ_EquipPart.weapon]?.a_vItemData;
        var vWeaponRow = vSelectedWeapon ?? AncientSets.GetPieces(vProgress.a_iSetGroupID)[0];

        // The weapon has its best look while the soul is active, and when the skill of the set is unlocked.
        var vWeapon = CreateSample(vWeaponRow, isHighestGrade: hasSoul || vProgress.a_bLiberate)!;

        // Show the weapon alone, without the other parts of the figure.
        ClearGearItem(vWeapon, vShownHero, hasSoul);
    }

    /// <summary>
    /// Shows the items of the set in their slots, and a diagram of the bonuses that they give together. While the soul
    /// of the set is active, the hero gets the bonuses of all items. So the diagram then also contains the missing
    /// ones.
    /// </summary>
    private void ShowSlots(KQ_CharacterDB vShownHero, KQ_AncientForce vProgress, bool hasSoul)
    {
        var vPieces = AncientSets.GetPieces(vProgress.a_iSetGroupID);
        for (var i = 0; i < vPieces.Count; i++)
        {
            var vGear = CreateRegisteredOrSelected((KQ_EquipPart)i, vPieces[i], vProgress);
            ResetEquipItem(m_vItemCtrl[i], vGear, vShownHero);

            // The diagram reads the gear of the shown hero.
            vShownHero.a_vGEARs[i] = vGear ?? (hasSoul ? CreateSample(vPieces[i], isHighestGrade: false) : null);
        }

        m_vChemiLine.Show(vShownHero);
    }

    /// <summary>
    /// Returns a sample of the item that is registered or selected for a part of the set, or null if there is none.
    /// </summary>
    /// <param name="vPiece">The part of the set.</param>
    private KQ_GearItem? CreateRegisteredOrSelected(KQ_EquipPart ePart, KQ_ItemData vPiece, KQ_AncientForce vProgress)
    {
        var isRegistered = KQ_AncientForce.IsRegPart(ePart, vProgress.a_eRegPart);
        if (!isRegistered)
            return CreateSample(m_vSelectedItems[(int)ePart]?.a_vItemData, isHighestGrade: false);

        // The weapon only has its best look when the skill is unlocked.
        return CreateSample(vPiece, isHighestGrade: ePart != KQ_EquipPart.weapon || vProgress.a_bLiberate);
    }

    /// <summary>Shows the weapon, and hides all other parts of the figure.</summary>
    private void ClearGearItem(KQ_GearItem vWeapon, KQ_CharacterDB vShown, bool bBuff)
    {
        m_vMainChar!.EquipGear(vWeapon, vWeapon.a_eGrade, vShown);
        m_vMainChar.ResetAncintChar(bBuff);
    }

    /// <summary>Shows an item in its slot, or hides the slot if there is none.</summary>
    private static void ResetEquipItem(KQ_ItemCtrl vSlot, KQ_GearItem? vGear, KQ_CharacterDB vWearer)
    {
        vSlot.Owner.SetActive(vGear != null);
        if (vGear == null)
            return;

        vSlot.ShowEquipped(vGear, vWearer);
        vSlot.a_vItemUpgradeBase.OrNull()?.Owner.SetActive(false);
    }

    /// <summary>Creates a sample of an item, only to show it. Returns null if there is no row for it.</summary>
    /// <param name="isHighestGrade">False for a usual grade.</param>
    private static KQ_GearItem? CreateSample(KQ_ItemData? vRow, bool isHighestGrade)
    {
        var vGear = KQ_ItemBase.CreateItem<KQ_GearItem>(vRow);
        vGear?.a_eGrade = isHighestGrade ? KQ_ItemGradeType.imperishability : KQ_ItemGradeType.rare;
        return vGear;
    }

    /// <summary>Creates the figure, and moves the bones of its hands to where the weapon is shown.</summary>
    private void InItChar()
    {
        var vShownHero = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(Hero.a_vClassData);
        m_vMainChar = CreateMenuFigure(vShownHero, bDoSpawnANI: false);
        if (!m_vMainChar.Exists())
            return;

        FigureRotator.PlaceFigure(m_vMainChar, m_vFigure.Stand);

        // An animation would move the bones again.
        m_vMainChar.Owner.Get<Animator>().OrNull()?.Enabled = false;

        // A weapon in the left hand is shown on the opposite side, and faces the opposite way.
        var vHalfTurn = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI);
        PlaceHandBone("weapon", Quaternion.Identity);
        PlaceHandBone("weapon_l", vHalfTurn);
    }

    /// <summary>
    /// Moves a bone of the figure's hand, so that the weapon in this hand is where the screen shows it.
    /// </summary>
    /// <param name="vTurn">Turns the bone around the middle of the figure's place.</param>
    private void PlaceHandBone(string strBone, Quaternion vTurn)
    {
        if (m_vMainChar!.Owner.FindDescendant(strBone).OrNull() is not { } vBone)
            return;

        var vStand = m_vFigure.Stand;
        var vPlace = m_vWaeponSpawns[m_iCurrentCharacterIndex];
        var vRotation = vStand.Rotation * vTurn;
        vBone.Position = vStand.Position + Vector3.Transform(vPlace.LocalPosition, vRotation);
        vBone.Rotation = vRotation * vPlace.LocalRotation;
        vBone.LocalScale = vPlace.LocalScale;
    }

    /// <summary>Turns the weapon as long as the screen is open.</summary>
    private IEnumerator WaeponAutoRot()
    {
        while (true)
        {
            yield return null;
            if (m_bAutoRot)
                m_vFigure.Turn = (m_vFigure.Turn + m_WaePonRotY * 5 * Time.Delta) % 360;
        }
    }
}

/// <summary>Tells the ancient screen when the player takes hold of the weapon, and when they let it go.</summary>
public class AncientWeaponGrip : KQ_Component, ITouchListener
{
    public void OnPress(bool pressed) => KQ_AncientForceUI.Current?.OnPress(pressed);
}

namespace Orvane.Game;

// The shown set's weapon and its ten slots. The weapon is held by a figure of which nothing else is seen.
public partial class KQ_AncientForceUI
{
    /// <summary>The weapon leans this many degrees ahead, and covers that five times a second.</summary>
    private const float m_WaePonRotY = 5;

    [Needed]
    public FigureView m_vFigure = null!;

    [Needed]
    public KQ_ChemistrySetEffectCtrl m_vChemiLine = null!;

    /// <summary>Has the look of a weapon that is still sealed.</summary>
    [Needed]
    public KQ_MaterialCtrl m_vWaeponMaterialCtrls = null!;

    /// <summary>By part.</summary>
    public KQ_ItemCtrl[] m_vItemCtrl = [];

    /// <summary>By class, how the grip lies on the turntable. A second weapon lies as its mirror image.</summary>
    public SceneObject[] m_vWaeponSpawns = [];

    private KQ_CharacterCtrl? m_vMainChar;
    private bool m_bAutoRot;

    public KQ_MaterialCtrl? a_vWaeponMaterialCtrls => m_vWaeponMaterialCtrls;

    public bool AncientLiberateCheck() => ShownForce.a_bLiberate;

    /// <summary>The weapon rests while it is held.</summary>
    public void OnPress(bool bPressed) => m_bAutoRot = !bPressed;

    /// <summary>Shows the registered parts, those marked for it and, by the lines, what the soul lends.</summary>
    public void EquipItem()
    {
        if (m_vMainChar.OrNull()?.a_vCharacterDB is not { } vShown)
            return;

        var vForce = ShownForce;
        var vPieces = AncientSets.PiecesOf(vForce.a_iSetGroupID);
        bool bBuff = vForce.a_bApplying && IsSoulBuffTime();
        foreach (var (i, vPiece) in vPieces.Index())
        {
            bool bRegistered = KQ_AncientForce.IsRegPart((KQ_EquipPart)i, vForce.a_eRegPart);
            var vGear = bRegistered
                ? Gear(vPiece, i > 0 || vForce.a_bLiberate)
                : Gear(m_vSaveReadyItem[i]?.a_vItemData, false);
            ResetEquipItem(m_vItemCtrl[i], vGear, vShown);
            vShown.a_vGEARs[i] = vGear ?? (bBuff ? Gear(vPiece, false) : null);
        }

        m_vChemiLine.Show(vShown);
        ClearGearItem(Gear(vPieces[0], bBuff || vForce.a_bLiberate)!, vShown, bBuff);
    }

    /// <summary>Leaves the figure nothing but the weapon.</summary>
    private void ClearGearItem(KQ_GearItem vWeapon, KQ_CharacterDB vShown, bool bBuff)
    {
        m_vMainChar!.EquipGear(vWeapon, vWeapon.a_eGrade, vShown);
        m_vMainChar.ResetAncintChar(bBuff);
    }

    private static void ResetEquipItem(KQ_ItemCtrl vSlot, KQ_GearItem? vGear, KQ_CharacterDB vWearer)
    {
        vSlot.Owner.SetActive(vGear != null);
        if (vGear == null)
            return;

        vSlot.ShowEquipped(vGear, vWearer);
        vSlot.a_vItemUpgradeBase.OrNull()?.Owner.SetActive(false);
    }

    private static KQ_GearItem? Gear(KQ_ItemData? vRow, bool bPerfect)
    {
        var vGear = KQ_ItemBase.CreateItem<KQ_GearItem>(vRow);
        vGear?.a_eGrade = bPerfect ? KQ_ItemGradeType.imperishability : KQ_ItemGradeType.rare;
        return vGear;
    }

    private void InItChar()
    {
        var vRecord = KQ_UnitBaseDB.CreateUnitBaseDB<KQ_CharacterDB>(Character.a_vClassData);
        m_vMainChar =
            CreateUnit(vRecord, null, KQ_UnitType.Char, default, default, default, false, 0) as KQ_CharacterCtrl;
        if (!m_vMainChar.Exists())
            return;

        var vStand = m_vFigure.Stand;
        FigureRotator.PlaceFigure(m_vMainChar, vStand);
        m_vMainChar.Owner.Get<Animator>().OrNull()?.Enabled = false;
        var vGrip = m_vWaeponSpawns[m_iCurrentCharacterIndex];
        Hold("weapon", Quaternion.Identity);
        Hold("weapon_l", Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.PI));

        void Hold(string strBone, Quaternion vSide)
        {
            if (m_vMainChar.Owner.FindDescendant(strBone).OrNull() is not { } vBone)
                return;

            var vTurn = vStand.Rotation * vSide;
            (vBone.Position, vBone.Rotation) = (
                vStand.Position + Vector3.Transform(vGrip.LocalPosition, vTurn),
                vTurn * vGrip.LocalRotation
            );
            vBone.LocalScale = vGrip.LocalScale;
        }
    }

    private IEnumerator WaeponAutoRot()
    {
        for (; ; )
        {
            yield return null;
            if (m_bAutoRot)
                m_vFigure.Turn = (m_vFigure.Turn + m_WaePonRotY * 5 * Time.Delta) % 360;
        }
    }
}

/// <summary>Tells the screen when the weapon is taken hold of and let go.</summary>
public class AncientWeaponGrip : KQ_Component, ITouchListener
{
    public void OnPress(bool pressed) => KQ_AncientForceUI.Current?.OnPress(pressed);
}

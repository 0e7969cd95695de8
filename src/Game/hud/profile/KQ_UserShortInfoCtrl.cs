/*
 * Fills five labels with the name, level, attack, defence and health of the displayed hero.
 * ResetShortInfoCtrl shows the panel first and then writes the values.
 */
using static Orvane.Game.KQ_UserShortInfoCtrl.KQ_ShortInfoLabelType;

namespace Orvane.Game;

/// <summary>Summary below the hero in a profile. Stays visible while item details replace the full stats.</summary>
public class KQ_UserShortInfoCtrl : KQ_SimpleComp
{
    /// <summary>The index is a <see cref="KQ_ShortInfoLabelType"/>.</summary>
    [Needed]
    public Label[] m_vShortStatValues = [];

    /// <summary>
    /// The values index m_vShortStatValues, so their order must match the labels: user_dp is 3 and
    /// picks the fourth label.
    /// </summary>
    public enum KQ_ShortInfoLabelType
    {
        user_nickname,
        user_level,
        user_ap,
        user_dp,
        user_hp,
        count,
    }

    public Label? GetShortInforLabel(KQ_ShortInfoLabelType eType) => m_vShortStatValues.At((int)eType).OrNull();

    public void Enable() => Owner.SetActive(true);

    public void Close() => Owner.SetActive(false);

    public void ResetShortInfoCtrl(KQ_CharacterDB vRecord, KQ_CharacterCtrl vUnit)
    {
        Enable();
        ResetValuse(vRecord, vUnit);
    }

    public void ResetValuse(KQ_CharacterDB vRecord, KQ_CharacterCtrl vUnit)
    {
        GetShortInforLabel(user_nickname)?.Text = vUnit.m_strNickName;
        ResetFormatKEY(GetShortInforLabel(user_level), "text_key_ui_format_level", vRecord.a_iLevel);
        // GetSTAT is read once per call. The gear must be equipped and UpdateSTATs run beforehand,
        // as InitCharacter does in Begin, and later changes need another call.
        ResetWealth(GetShortInforLabel(user_ap), vRecord.GetSTAT(KQ_StatType.AP));
        ResetWealth(GetShortInforLabel(user_dp), vRecord.GetSTAT(KQ_StatType.DP));
        ResetWealth(GetShortInforLabel(user_hp), vRecord.GetSTAT(KQ_StatType.HP));
    }
}

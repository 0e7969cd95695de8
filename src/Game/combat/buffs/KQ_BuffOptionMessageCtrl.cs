namespace Orvane.Game;

/// <summary>Tells what a gained buff gives, one option after another, and then goes.</summary>
public class KQ_BuffOptionMessageCtrl : KQ_SimpleComp
{
    private const float m_fInterval = 0.25f;

    public void ResetCTRL(KQ_BuffData? vBuff, SceneObject? vParent) =>
        Start(ShowOptions([.. vBuff?.GetOptions() ?? []], vParent));

    private IEnumerator ShowOptions(List<KQ_BuffOptionData> vOptions, SceneObject? vParent)
    {
        foreach (var (iIndex, vOption) in vOptions.Index())
        {
            for (var fWait = iIndex == 0 ? 0 : m_fInterval; fWait > 0; fWait -= Time.Delta)
                yield return null;

            var vLabel = CurrentScreen?.AddItem<Label>(KQ_Constant.m_strBuffOptionMessage, vParent);
            ResetFormatKEY(vLabel, vOption.a_strOptionKEY, vOption.a_fRate);
        }

        Owner.Destroy();
    }
}

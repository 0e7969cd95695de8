namespace Orvane.Game;

/// <summary>Shows the bonuses of a new buff one after the other, and then removes itself.</summary>
public class KQ_BuffOptionMessageCtrl : KQ_SimpleComp
{
    /// <summary>Seconds between two bonuses.</summary>
    private const float m_fInterval = 0.25f;

    /// <param name="vParent">Object to which the labels are added.</param>
    public void ResetCTRL(KQ_BuffData? vBuff, SceneObject? vParent)
    {
        List<KQ_BuffOptionData> vOptions = [.. vBuff?.GetOptions() ?? []];
        Start(ShowOptions(vOptions, vParent));
    }

    /// <summary>Adds a label for each bonus, with a short pause between them.</summary>
    private IEnumerator ShowOptions(List<KQ_BuffOptionData> vOptions, SceneObject? vParent)
    {
        for (var i = 0; i < vOptions.Count; i++)
        {
            var fWait = i == 0 ? 0 : m_fInterval;
            while (fWait > 0)
            {
                yield return null;
                fWait -= Time.Delta;
            }

            var vLabel = CurrentScreen?.AddItem<Label>(KQ_Constant.m_strBuffOptionMessage, vParent);
            ResetFormatKEY(vLabel, vOptions[i].a_strOptionKEY, vOptions[i].a_fRate);
        }

        Owner.Destroy();
    }
}

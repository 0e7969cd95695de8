using static Orvane.Game.KQ_TutorialTYPE;

namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Whether a lesson is over with its last step. The others have done their work only when a fight has been fought,
    /// or a piece or a skill has grown, which the service sees by itself.
    /// </summary>
    public static bool EndsWithItsSteps(KQ_TutorialTYPE eTYPE) => eTYPE is Suppression or Raid or Battlefield or Guild;

    /// <summary>
    /// Has the service remember the lesson, so that a restart does not bring it back. Nobody waits for this.
    /// </summary>
    public IEnumerator DoAPI_LESSON_LEARNED(KQ_TutorialTYPE eTYPE)
    {
        if (EndsWithItsSteps(eTYPE))
            yield return SendWithoutWaiting(nameof(OnAPI_LESSON_LEARNED), (byte)eTYPE);
    }

    [AddsCall(StepRoute.Direct, "kq_lesson_learned", "TOKEN lAccNo btType")]
    public void OnAPI_LESSON_LEARNED(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR))
            Log.Warning("The lesson will come back, since the service has not heard that it is learned.");
    }
}

using Orvane.Engine;
using Orvane.Game;

namespace Orvane.Service.Tests;

public class StepHandlerTests
{
    /// <summary>
    /// A step is a web call about the account. The table of steps has only the name of the method that handles the
    /// reply, so the compiler does not check whether it exists and fits.
    /// </summary>
    [Fact]
    public void Each_step_that_the_service_answers_has_a_handler_with_the_right_number_of_parameters()
    {
        // Each handler gets the reply, whether there was an error, and its message. The values in "Bound" are added.
        const int ParametersOfAll = 3;
        foreach (var step in StepTable.Rows.Where(step => CallRouter.Answered.Contains(step.Call)))
        {
            int parameterCount = ParametersOfAll + step.Bound.Length;
            var handlers = Operation.GetOverloads(typeof(KQ_AccountCtrl), step.Handler);
            Assert.True(handlers.Any(handler => handler.AcceptsCount(parameterCount)), $"{step.Step} has no handler.");
        }
    }
}

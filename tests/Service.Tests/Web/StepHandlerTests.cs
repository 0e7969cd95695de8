using Orvane.Engine;
using Orvane.Game;

namespace Orvane.Service.Tests;

public class StepHandlerTests
{
    /// <summary>
    /// A step is a web call about the account. The table of steps names the method of the game that handles the reply,
    /// but only as a text. Each handler gets the reply, whether there was an error, its message, and the values that
    /// the table binds to it.
    /// </summary>
    [Fact]
    public void Each_step_that_the_service_answers_has_a_handler_with_the_right_number_of_parameters()
    {
        const int ParametersOfReply = 3;
        foreach (var step in StepTable.Rows.Where(step => CallRouter.Answered.Contains(step.Call)))
        {
            var handlers = Operation.GetOverloads(typeof(KQ_AccountCtrl), step.Handler);
            int valueCount = ParametersOfReply + step.Bound.Length;
            Assert.True(handlers.Any(handler => handler.AcceptsCount(valueCount)), $"{step.Step} has no handler.");
        }
    }
}

using System.Runtime;
using System.Runtime.CompilerServices;

namespace Orvane.Desktop.Tests;

public sealed class PrecompilerTests
{
    [Fact]
    public void The_precompiler_compiles_methods_before_they_are_called_for_the_first_time()
    {
        // Wait until all methods of this assembly are compiled.
        Precompiler.Start(typeof(PrecompilerTests).Assembly).Join();

        // If the call still had to compile the method, the count would rise.
        long compiledBefore = JitInfo.GetCompiledMethodCount(currentThread: true);
        new NeverCalledBefore().Method();
        long compiledAfter = JitInfo.GetCompiledMethodCount(currentThread: true);

        Assert.Equal(compiledBefore, compiledAfter);
    }

    private class NeverCalledBefore
    {
        [MethodImpl(MethodImplOptions.NoInlining)]
        public virtual void Method() => GC.KeepAlive(this);
    }
}

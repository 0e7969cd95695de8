out vec2 vUv;

// Draws one triangle that covers the whole viewport, behind everything else.
void main() {
    vUv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(vUv * 2.0 - 1.0, 0.99999, 1.0);
}

import { Component, type ReactNode } from 'react'
import { ErrorView } from './ErrorView.tsx'

interface ErrorBoundaryProps {
  /** What "Try again" does, besides drawing the content anew. */
  readonly onRetry?: () => void
  readonly children: ReactNode
}

/** Keeps a failure while drawing to the part of the page it happened in. */
export class ErrorBoundary extends Component<ErrorBoundaryProps, { readonly failed: boolean }> {
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override render() {
    if (!this.state.failed) return this.props.children
    return (
      <ErrorView
        onRetry={() => {
          this.props.onRetry?.()
          this.setState({ failed: false })
        }}
      />
    )
  }
}
